#include "Widgets/TrafficStatsUI.h"

#include "Database/TrafficStats.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Text/Numbers.h"
#include "Engine/Text/Strings.h"

namespace Kelbo {

void TrafficStatsUI::OnCreated() {
  TrafficStats::Current().track = true;
  Object().SurviveLoads();
}

std::string TrafficStatsUI::FormatBytes(int64_t bytes) {
  return Engine::FormatNumber(double(bytes) / 1000, "F2") + " KB";
}

std::string TrafficStatsUI::Describe(int documents, int images, int64_t bytes) const {
  std::string text = Engine::Replace(format, "{d}", std::to_string(documents));
  text = Engine::Replace(text, "{i}", std::to_string(images));
  return Engine::Replace(text, "{b}", FormatBytes(bytes));
}

void TrafficStatsUI::OnUpdate() {
  const TrafficStats& stats = TrafficStats::Current();
  readsText->SetText(Describe(stats.documentsRead, stats.imagesRead, stats.bytesRead));
  writesText->SetText(Describe(stats.documentsWritten, stats.imagesWritten, stats.bytesWritten));
}

}  // namespace Kelbo
