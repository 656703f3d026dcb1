import { PT_MESSAGES } from "../pt";
import type { LanguageChecks } from "./language-checks";

export const portuguese: LanguageChecks = {
  name: "Portuguese",
  table: PT_MESSAGES,
  isComplete: true,
  letters: /\p{Script=Latin}/u,
  wrongCharacters: /[^\p{Script=Latin}\p{Script=Common}]|['’]/u,
  // The first words are "tu", "vós" and their forms, which the texts do not use. The others are European Portuguese.
  wrongWords:
    /(?<!\p{L})(tu|teus?|tuas?|contigo|vós|ficheiros?|ecrãs?|telemóve(l|is)|equipas?|partilhar|guardar|definições)(?!\p{L})/iu,
  quotes: [["“", "”"]],
  ends: { ".": ".", "?": "?", "!": "!" },
  glossary: {
    approval: /aprov/i,
    bot: /\bbots?\b/i,
    engine: /mecanismo/i,
    model: /modelo/i,
    routine: /rotina/i,
    settings: /configurações|ajustes do sistema/i,
    skill: /habilidade/i,
    team: /equipe/i,
    thread: /conversa/i,
    workspace: /espaços? de trabalho/i,
  },
  exceptions: {},
};
