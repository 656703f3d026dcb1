import { DE_MESSAGES } from "../de";
import type { LanguageChecks } from "./language-checks";

export const german: LanguageChecks = {
  name: "German",
  table: DE_MESSAGES,
  isComplete: false,
  letters: /\p{Script=Latin}/u,
  wrongCharacters: /[^\p{Script=Latin}\p{Script=Common}]/u,
  // At the start of a sentence, "Sie" means "they" or "it".
  wrongWords: /(?<![.?!:„] ?|^)\b(Sie|Ihnen|Ihr|Ihre[mnrs]?)\b/,
  quotes: [["„", "“"]],
  ends: { ".": ".", "?": "?", "!": "!" },
  glossary: {
    approval: /freigabe|freigeben|berechtigung/i,
    bot: /bot|projekt/i,
    engine: /engine/i,
    model: /modell/i,
    routine: /routine/i,
    settings: /einstellungen/i,
    skill: /skill|fähigkeit/i,
    team: /team/i,
    thread: /thread/i,
    workspace: /workspace|arbeitsbereich/i,
  },
  exceptions: {
    ends: ["approvalMode.custom.chip", "chat.usage.tokens", "liveCall.header"],
    english: ["task.switchWithUsage"],
    glossary: ["approvalMode.auto.desc"],
  },
};
