import { FR_MESSAGES } from "../fr";
import type { LanguageChecks } from "./language-checks";

export const french: LanguageChecks = {
  name: "French",
  table: FR_MESSAGES,
  isComplete: true,
  letters: /\p{Script=Latin}/u,
  // Use ordinary spaces only, no non-breaking ones. A space comes before ":", ";", "?" and "!".
  wrongCharacters: /[^\p{Script=Latin}\p{Script=Common}]|[\u00a0\u202f]|\S[?!;]|[^\s:]:(?=\s|$)/u,
  // The texts address the user as "vous". "Ton" counts only before another word, because it is also the noun "tone".
  wrongWords: /(?<!\p{L})(t[’']|(tu|toi|te|tes|ton(?= \p{L}))(?!\p{L}))/iu,
  quotes: [["« ", " »"]],
  ends: { ".": ".", "?": " ?", "!": " !" },
  glossary: {
    approval: /autoris|approuv/i,
    bot: /\bbots?\b/i,
    engine: /moteur/i,
    model: /modèle/i,
    routine: /routine/i,
    settings: /paramètres|réglages/i,
    skill: /compétence/i,
    team: /équipe/i,
    thread: /\bfils?\b/i,
    workspace: /espaces? de travail/i,
  },
  exceptions: {
    // These texts contain code, which has no space before its colon.
    characters: ["mcp.field.headers", "mcp.headers.useColon", "mcp.headersHint", "mcp.importHint"],
    ends: ["attach.videoHint"],
    english: ["keys.openaiCompat.desc", "voice.noTranscript"],
    glossary: ["approvalMode.auto.desc"],
  },
};
