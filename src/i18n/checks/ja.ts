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
    bot: /ボット/,
    engine: /エンジン/,
    model: /モデル/,
    routine: /ルーティン/,
    settings: /設定/,
    skill: /スキル/,
    team: /チーム/,
    thread: /スレッド|ダイレクトチャット/,
    workspace: /ワークスペース/,
  },
  exceptions: {},
};
