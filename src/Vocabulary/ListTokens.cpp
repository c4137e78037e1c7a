/*
 * Registers the words that read, copy, join, split and change lists. Helpers that make or grow a
 * list or text check it against RuleLimits, and work that grows with the size is reported to the
 * context as steps, so a rule pays for what it uses. Copy serves both clone and join, and Insert
 * serves both adding and inserting. Types are spelled out for each word through Typed or a type
 * function.
 */
#include "Engine/Text/Strings.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/WorldRay.h"
#include "Vocabulary/Held.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

using Text = const std::string&;
using List = std::shared_ptr<ListBase>;

const RuleType anyList = RuleType::ListType();
// Names both the list class and its element type, so words that need texts can refuse other lists.
const RuleType textList = RuleType::ListType<TextList, std::string>();

// A list has a kind of type of its own, which lambdas do not tell.
Signature Typed(std::vector<RuleType> parameters, RuleType result = RuleType::Void) {
  // Words that only act leave the result out and so get Void.
  return {std::move(parameters), result};
}

// Counts the items plus the size of their texts: 3 items with 20 of text make 23 steps.
size_t StepsThrough(const ListBase& list) { return size_t(list.Count()) + list.TextSize(); }

// With another list behind it, if there is one.
List Copy(EvaluationContext& context, const ListBase& list, const ListBase* more = nullptr) {
  // Both limits are checked on the combined size before anything is cloned, so a copy that is too
  // large is not even begun.
  RuleLimits::CheckList(size_t(list.Count() + (more ? more->Count() : 0)));
  RuleLimits::CheckAllTexts(list.TextSize() + (more ? more->TextSize() : 0));
  const List copy = std::static_pointer_cast<ListBase>(list.Clone());
  // Goes onto the clone, so neither source list changes.
  if (more) copy->Append(*more);
  context.CountSteps(StepsThrough(*copy));
  // Lists of texts count themselves; the others hold hits.
  return copy->TextSize() ? copy : Held(copy, size_t(copy->Count()) * sizeof(WorldRayHitResult));
}

// Separators go only between items: "a" and "b" with ", " give "a, b". An empty list gives an
// empty text.
std::string ToText(EvaluationContext& context, const ListBase& list, Text separator) {
  context.CountSteps(StepsThrough(list));
  std::string text;
  for (int i = 0; i < list.Count(); ++i) {
    if (i > 0) text += separator;
    text += list.GetValue(i).ToText();
    // Checked after each item, so a text that grows too long stops early and not after the whole
    // list.
    RuleLimits::CheckText(text.size());
  }
  return text;
}

std::shared_ptr<TextList> Split(EvaluationContext& context, Text text, Text separator) {
  auto list = std::make_shared<TextList>(Engine::Split(text, separator));
  context.CountSteps(StepsThrough(*list));
  RuleLimits::CheckList(list->items.size());
  // The texts are already in the list and count themselves, so nothing is added; the call only
  // checks the total as it stands.
  RuleLimits::CheckAllTexts(0);
  return list;
}

int IndexOf(EvaluationContext& context, const TextList& list, Text text) {
  const int index = list.IndexOf(text);
  // Charges for the items passed over: a match at 4 costs 4 steps, and a miss costs the whole
  // list.
  context.CountSteps(size_t(index < 0 ? list.Count() : index));
  return index;
}

// Those behind it move up.
void Remove(EvaluationContext& context, ListBase& list, int index) {
  list.RemoveAt(index);
  // The count is already one lower here. Removing 3 from a list of 10 leaves 9, and 9 - 3 = 6
  // items moved up.
  context.CountSteps(size_t(list.Count() - index));
}

void Insert(EvaluationContext& context, TextList& list, int index, Text text) {
  // Both checks must come before the insertion, so that a refused text leaves the list unchanged.
  RuleLimits::CheckList(list.items.size() + 1);
  RuleLimits::CheckAllTexts(text.size());
  list.InsertAt(index, text);
  // Includes the new item: inserting at 3 into 10 items gives 11 - 3 = 8 steps, while adding at
  // the end costs 1.
  context.CountSteps(size_t(list.Count() - index));
}

}  // namespace

void RegisterListTokens(Vocabulary& words) {
  const RuleType number = RuleType::Number, text = RuleType::String;
  words.Category("Lists");
  // The result has the element type of the given list, which one fixed signature could not
  // express.
  words
      .Function({"38e54f08-b86c-418f-901a-537c0f4c6283", "GetListItemFunctionDefinition", "item"},
                [](const ListBase& list, Number position) { return list.GetValue(position.ToInt()); })
      .Types([](std::span<const RuleType> input) {
        const bool fits = input.size() == 2 && input[0].GetKind() == RuleType::Kind::List &&
                          input[1].CanConvertTo(RuleType::Number);
        return fits ? input[0].ElementType() : RuleType::Error;
      });
  words
      .Function({"6b277eb2-dd2b-44a0-b7fe-21c3fe1ccf25", "GetListSizeFunctionDefinition", "size"},
                [](const ListBase& list) { return Number(list.Count()); })
      .Types(Typed({anyList}, number));
  // Returns the exact list type it was given, so a cloned text list still fits the words that need
  // texts. Input that is not itself of list kind falls back to the general signature.
  words
      .Function({"152e658d-0b7f-4790-bc2c-90daf3de7f2c", "CloneListFunctionDefinition", "clone"},
                [](EvaluationContext& context, const ListBase& list) { return Copy(context, list); })
      .Types([signature = Typed({anyList}, anyList)](std::span<const RuleType> input) {
        const bool isList = input.size() == 1 && input[0].GetKind() == RuleType::Kind::List;
        return isList ? input[0] : signature.Matches(input) ? signature.result : RuleType::Error;
      });
  words
      .Function({"ca88378a-8712-4d46-aff5-08f3a72ebabb", "JoinListsFunctionDefinition", "join"},
                [](EvaluationContext& context, const ListBase& a, const ListBase& b) {
                  return Copy(context, a, &b);
                })
      .Types(Typed({anyList, anyList}, anyList));
  words
      .Function({"d9b04f70-4c60-4041-9b2e-e008ee8af9aa", "ListToTextFunctionDefinition", "to text with"},
                [](EvaluationContext& context, const ListBase& list, Text separator) {
                  return ToText(context, list, separator);
                })
      .Types(Typed({anyList, text}, text));
  words
      .Function(
          {"435fb5f0-88c6-499a-bfe4-c3270d3b86e9", "GetIndexOfTextListItemFunctionDefinition", "position of"},
          [](EvaluationContext& context, const TextList& list, Text item) {
            return Number(IndexOf(context, list, item));
          })
      .Types(Typed({textList, text}, number));
  words
      .Function({"b109e4df-3090-48b3-8a2a-2983d7500618", "SplitToTextListFunctionDefinition", "split at"},
                [](EvaluationContext& context, Text input, Text separator) {
                  return Split(context, input, separator);
                })
      .Types(Typed({text, text}, textList));

  words
      .Function({"04c9eeaa-5f48-4fd8-813d-e9edd1bd1db7", "RemoveListItemAction", "remove item"},
                [](EvaluationContext& context, ListBase& list, Number position) {
                  Remove(context, list, position.ToInt());
                })
      .Types(Typed({anyList, number}));
  // Adding is an insertion at the current count, which is the place just behind the last item.
  words
      .Function({"37d86ab3-cbc1-4404-8d68-94831b357156", "AddTextListItemAction", "add text"},
                [](EvaluationContext& context, TextList& list, Text item) {
                  Insert(context, list, list.Count(), item);
                })
      .Types(Typed({textList, text}));
  words
      .Function({"4a3f1ebd-468c-4d72-b642-238eadc1cc8b", "InsertTextListItemAction", "insert text"},
                [](EvaluationContext& context, TextList& list, Number position, Text item) {
                  Insert(context, list, position.ToInt(), item);
                })
      .Types(Typed({textList, number, text}));
  // The new text is checked at its full size before it is set, without taking off the one it
  // replaces.
  words
      .Function({"f6f803c1-f558-48f1-8329-70669a4ef453", "SetTextListItemAction", "set text"},
                [](TextList& list, Number position, Text item) {
                  RuleLimits::CheckAllTexts(item.size());
                  list.Set(position.ToInt(), item);
                })
      .Types(Typed({textList, number, text}));
}

}  // namespace Kelbo
