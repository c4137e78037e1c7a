#pragma once

#include "tools/SampleGames/GameMaker.h"

// Built as players do in the workshop.
namespace Kelbo::Models {

inline const std::vector<ModelPart> Rocket = {
    {"Pill", "white", {0, 1.35f, 0}, {1, 2.2f, 1}, {}},
    {"Cone", "red", {0, 2.55f, 0}, {0.86f, 0.9f, 0.86f}, {}},
    {"Ball", "sky", {0, 1.6f, -0.4f}, {0.48f, 0.48f, 0.3f}, {}},
    {"Ball", "navy", {0, 1.6f, -0.37f}, {0.6f, 0.6f, 0.24f}, {}},
    {"Box", "red", {0.55f, 0.55f, 0}, {0.5f, 0.8f, 0.16f}, {0, 0, 18}},
    {"Box", "red", {-0.55f, 0.55f, 0}, {0.5f, 0.8f, 0.16f}, {0, 0, -18}},
    {"Box", "orange", {0, 0.2f, 0}, {0.6f, 0.35f, 0.6f}, {}}};

inline const std::vector<ModelPart> Snowman = {
    {"Ball", "white", {0, 0.45f, 0}, {1.1f, 1, 1.1f}, {}},
    {"Ball", "white", {0, 1.15f, 0}, {0.8f, 0.8f, 0.8f}, {}},
    {"Ball", "night", {0.14f, 1.28f, 0.34f}, {0.12f, 0.14f, 0.1f}, {}},
    {"Ball", "night", {-0.14f, 1.28f, 0.34f}, {0.12f, 0.14f, 0.1f}, {}},
    {"Cone", "orange", {0, 1.14f, 0.5f}, {0.16f, 0.4f, 0.16f}, {90, 0, 0}},
    {"Box", "red", {0, 0.86f, 0}, {0.74f, 0.16f, 0.74f}, {}},
    {"Box", "navy", {0, 1.52f, 0}, {0.8f, 0.08f, 0.8f}, {}},
    {"Box", "navy", {0, 1.74f, 0}, {0.5f, 0.42f, 0.5f}, {}}};

inline const std::vector<ModelPart> Campfire = {
    {"Pill", "brown", {0, 0.14f, 0}, {0.26f, 1.1f, 0.26f}, {0, 45, 90}},
    {"Pill", "brown", {0, 0.14f, 0}, {0.26f, 1.1f, 0.26f}, {0, -45, 90}},
    {"Cone", "orange", {0, 0.62f, 0}, {0.66f, 0.95f, 0.66f}, {}},
    {"Cone", "yellow", {0, 0.5f, -0.12f}, {0.42f, 0.62f, 0.42f}, {}}};

}  // namespace Kelbo::Models
