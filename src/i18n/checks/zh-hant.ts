import { ZH_HANT_MESSAGES } from "../zh-hant";
import type { LanguageChecks } from "./language-checks";

export const traditionalChinese: LanguageChecks = {
  name: "Traditional Chinese",
  table: ZH_HANT_MESSAGES,
  isComplete: true,
  letters: /\p{Script=Han}/u,
  // Includes common simplified characters, and half-width punctuation after Chinese text.
  wrongCharacters:
    /[^\p{Script=Latin}\p{Script=Han}\p{Script=Common}]|[这个们来说时会对发过还进动关开问题设连机请选择档资讯号应电脑权删储]|\p{Script=Han}[.,;:?!]/u,
  wrongWords: /您/,
  quotes: [["「", "」"]],
  ends: { ".": "。", "?": "？", "!": "！" },
  glossary: {
    approval: /核准/,
    bot: /機器人/,
    engine: /引擎/,
    model: /模型/,
    routine: /例行工作/,
    settings: /設定/,
    skill: /技能/,
    team: /團隊/,
    thread: /對話|執行緒/,
    workspace: /工作區/,
  },
  exceptions: {
    // This text consists mostly of words that the user must type unchanged.
    english: ["usage.prices.modelPlaceholder"],
    glossary: [
      // In the English text, "routine actions" means everyday actions, not the routines feature.
      "approvalMode.auto.desc",
      // The English word "bots" is in the second half of the sentence, `computer.linux.enableAfter`.
      "computer.linux.enableBefore",
      // In these texts, "bots" occurs only in the address bots.example.com.
      "remote.client.server.invalidLink",
      "settings.domain.enterDomain",
      "settings.domain.proxy",
    ],
    // These texts are examples of user input.
    letters: ["computer.preview.placeholder", "connectors.quarnel.keyPlaceholder"],
    words: ["settings.profile.emailHint"],
    ends: ["approval.action.alwaysAllowSessionHint"],
  },
};
