import { ES_MESSAGES } from "../es";
import type { LanguageChecks } from "./language-checks";

export const spanish: LanguageChecks = {
  name: "Spanish",
  table: ES_MESSAGES,
  isComplete: true,
  letters: /\p{Script=Latin}/u,
  wrongCharacters: /[^\p{Script=Latin}\p{Script=Common}]/u,
  wrongWords: /\b(ustedes|usted|vos|vuestr[oa]s?)\b/i,
  quotes: [
    ["«", "»"],
    ["“", "”"],
  ],
  ends: { ".": ".", "?": "?", "!": "!" },
  glossary: {
    approval: /aprob|aprueb/i,
    bot: /\bbots?\b/i,
    engine: /motor/i,
    model: /modelo/i,
    routine: /rutina/i,
    settings: /ajustes|configuración/i,
    skill: /habilidad/i,
    team: /equipo/i,
    thread: /hilo|conversaci/i,
    workspace: /espacios? de trabajo/i,
  },
  exceptions: {
    ends: ["nudges.label.nice"],
    glossary: ["approvalMode.auto.desc"],
    quotes: ["onboarding.learned.nothing"],
  },
};
