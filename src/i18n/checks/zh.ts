import { ZH_MESSAGES } from "../zh";
import type { LanguageChecks } from "./language-checks";

export const simplifiedChinese: LanguageChecks = {
  name: "Simplified Chinese",
  table: ZH_MESSAGES,
  isComplete: true,
  letters: /\p{Script=Han}/u,
  // Includes common traditional characters, and half-width punctuation after Chinese text.
  wrongCharacters:
    /[^\p{Script=Latin}\p{Script=Han}\p{Script=Common}]|[這個們來說時會對發過還進動關開問題設連機請選擇檔資訊訊號應電腦權刪儲]|\p{Script=Han}[.,;:?!]/u,
  wrongWords: /您/,
  quotes: [["“", "”"]],
  ends: { ".": "。", "?": "？", "!": "！" },
  glossary: {
    approval: /批准/,
    bot: /机器人/,
    engine: /引擎/,
    model: /模型/,
    routine: /例行任务/,
    settings: /设置/,
    skill: /技能/,
    team: /团队/,
    thread: /会话|讨论串|对话/,
    workspace: /工作区/,
  },
  exceptions: {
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
  },
};
