import { UK_MESSAGES } from "../uk";
import type { LanguageChecks } from "./language-checks";

export const ukrainian: LanguageChecks = {
  name: "Ukrainian",
  table: UK_MESSAGES,
  isComplete: true,
  letters: /\p{Script=Cyrillic}/u,
  // The letters in the second alternative exist in Russian but not in Ukrainian.
  wrongCharacters: /[^\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Common}]|[ыэъё]/iu,
  wrongWords: /(?<!\p{L})(ти|тебе|тобі|тобою|твій|тво(я|є|ї|го|му|єї|їх|їм))(?!\p{L})/iu,
  quotes: [["«", "»"]],
  ends: { ".": ".", "?": "?", "!": "!" },
  glossary: {
    approval: /погод|схвал/i,
    bot: /бот/i,
    engine: /руш|кон+ектор/i,
    model: /модел/i,
    routine: /рутин/i,
    settings: /налаштуван/i,
    skill: /навич/i,
    team: /команд/i,
    thread: /розмов|гіл/i,
    workspace: /робоч/i,
  },
  exceptions: {
    glossary: [
      // In the English text, "routine actions" means everyday actions, not the routines feature.
      "approvalMode.auto.desc",
      // macOS calls its settings "Системні параметри" in Ukrainian.
      "composer.dictation.permission",
      // In these texts, "bots" occurs only in the address bots.example.com.
      "remote.client.server.invalidLink",
      "settings.domain.enterDomain",
      "settings.domain.proxy",
    ],
    // These texts are examples of user input, and a product name.
    letters: ["computer.preview.placeholder", "connectors.quarnel.keyPlaceholder", "vm.host.mac"],
  },
};
