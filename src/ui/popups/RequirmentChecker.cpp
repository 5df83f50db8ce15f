#include "ui/popups/RequirmentChecker.h"

#include <algorithm>

#include "base/Text.h"
#include "definitions/LanguageMgr.h"
#include "ui/model/PopupPresenter.h"

namespace ruvo {

namespace {

using enum RequirmentCheckerSetting;

bool ShowError(std::string_view titleKey, std::string text) {
    ShowMessage(titleKey, std::move(text));
    return false;
}

bool ShowBoundsError(int32_t min, int32_t max) {
    return ShowError("error/boundSize/title",
                     Format(LanguageMgr::getText("error/boundSize/disc"), min, max));
}

}  // namespace

bool RequirmentChecker::Check(std::string_view value, RequirmentCheckerSetting check, int32_t min,
                              int32_t max) {
    if (check == REQ_EMPTY && value.empty()) {
        return ShowError("error/inputEmpty/title", LanguageMgr::getText("error/inputEmpty/disc"));
    }
    const auto isInBounds = [&](std::string_view text) {
        const int length = Utf16Length(text);
        return length >= min && length <= max;
    };
    const bool isValid = check != REQ_BOUNDSIZE || (isInBounds(value) && isInBounds(Trim(value)));
    return isValid || ShowBoundsError(min, max);
}

bool RequirmentChecker::CheckPlayerName(std::string_view name) {
    constexpr int32_t maxNameLength = 20;
    return Check(name, REQ_EMPTY) && Check(name, REQ_BOUNDSIZE, 1, maxNameLength);
}

bool RequirmentChecker::Check(std::span<const int32_t> array, RequirmentCheckerSetting check,
                              std::span<const int32_t> reference, std::string_view warning) {
    const bool isValid = check != REQ_VALUE || !std::ranges::equal(array, reference);
    return isValid || ShowError("alliance/donate/invalidInput/title", std::string(warning));
}

bool RequirmentChecker::Check(int32_t vaildation, RequirmentCheckerSetting check, int32_t min,
                              int32_t max) {
    const auto [low, high] = std::minmax(min, max);
    const bool isValid = check != REQ_VALUE || (vaildation >= low && vaildation <= high);
    return isValid || ShowBoundsError(low, high);
}

}  // namespace ruvo
