#include "tools/HostileGames/GreedyRules.h"

#include "tools/SampleGames/RuleText.h"

namespace Kelbo {
namespace {

const std::string longText = R"(
  set text 'abcdefghijklmnopqrstuvwxyz '
  while ( text length ) < 900000
    set text text + text
  end
)";

// What they do without end, after their first lines.
const std::pair<std::string, const char*> greeds[] = {
    {longText, "set copy text + 'x'"},
    {longText, "set copy text replace 'a' 'b'"},
    {longText, "set copy text split_at 'a'"},
    {longText, "game say text"},
    {longText, "print text"},
    {longText, "send_event ( text to_event )"},
    {longText + "set list new_text_list", "list add_text text"},
    {"set list new_text_list \n list add_text 'one'", "set list list join list"},
    {"set list new_text_list", "list insert_text 0 'abcdefghijklmnopqrstuvwxyz'"},
    {"set n 0", "set n n + 1 \n game save_value ( to_text n ) n"},
    {"", "game play ( sound:Roar at_pitch ( game random_number 0 2 ) )"},
    {"", "game show_effect_at ( this position ) effect:smoke"},
    {"", "( game all object:Any ) nearest_to ( this position )"},
    {"", "( game all object:Any ) set_all_enabled false \n ( game all object:Any ) set_all_enabled true"},
    {"", "game create_at ( ( game random_direction ) * 8 ) object:Any"},
    {"", "game set_block_at ( ( game random_direction ) * 30 ) block_type:Stone"},
    {"", "this move_to ( ( game random_direction ) * 8 )"},
    {"", "this set_size ( game random_number 0 30 )"},
    {"", "this attach_to ( ( game all object:Any ) any_of_them )"},
    {"", "( game ray ( this position ) vector:1,0,1 ) draw"},
    {"", "game save_checkpoint"}};

}  // namespace

FunctionData GreedyPage(Engine::Random& random, const std::string& entityGuid) {
  const auto& [first, greed] = greeds[size_t(random.Range(0, int(std::size(greeds))))];
  // Many things that are each content with one are as bad.
  const bool isEndless = random.Range(0, 2) == 0;
  const std::string page = isEndless ? first + "\n while true \n" + greed + "\n end" : first + "\n" + greed;
  return RuleText::Parse(page, [&](const std::string&) { return entityGuid; });
}

}  // namespace Kelbo
