import { JA_MESSAGES } from "../ja";
import type { LanguageChecks } from "./language-checks";

export const japanese: LanguageChecks = {
  name: "Japanese",
  table: JA_MESSAGES,
  isComplete: true,
  letters: /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u,
  // No full-width letters or digits, no half-width katakana, no half-width punctuation after Japanese text.
  wrongCharacters:
    /[^\p{Script=Latin}\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Common}]|[０-９Ａ-Ｚａ-ｚ｡-ﾟ]|[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}][.,?!]/u,
  // Sentences are polite: they end in です or ます, never in the plain form.
  wrongWords: /(だ|である|しろ|せよ)。|君|きみ|お前/,
  quotes: [
    ["「", "」"],
    ["［", "］"],
  ],
  ends: { ".": "。", "?": "？", "!": "！" },
  glossary: {
    approval: /承認/,
    // The example domain bots.example.com stays as it is.
    bot: /ボット|bots\.example/,
    engine: /エンジン/,
    model: /モデル/,
    routine: /ルーティン/,
    settings: /設定/,
    skill: /スキル/,
    team: /チーム/,
    thread: /スレッド|ダイレクトチャット/,
    workspace: /ワークスペース/,
  },
  exceptions: {
    // English spells out the numbers in these texts. Japanese writes digits before a counter.
    digits: [
      "chat.provisioningHint",
      "computer.android.step2",
      "engineSetup.serverInstalling",
      "nudges.milestones.team",
      "nudges.milestones.tenThreads",
      "remote.client.companion.code",
      "remote.client.companion.hint",
      "remote.serverPairing.subtitle",
      "settings.updates.playLatest",
      "usage.prices.currencyInvalid",
      "usage.prices.subtitle",
      "workspaces.creating",
    ],
    // Most of this text is an example of a configuration, which is not translated.
    english: ["mcp.importHint"],
    // In the English text, "routine actions" means everyday actions, not the routines feature.
    glossary: ["approvalMode.auto.desc"],
    // These texts are examples of user input, and a choice on the login screen of Ubuntu.
    letters: ["computer.linux.waylandXorg", "computer.preview.placeholder", "connectors.quarnel.keyPlaceholder"],
  },
};
