import { HI_MESSAGES } from "../hi";
import type { LanguageChecks } from "./language-checks";

export const hindi: LanguageChecks = {
  name: "Hindi",
  table: HI_MESSAGES,
  isComplete: true,
  letters: /\p{Script=Devanagari}/u,
  // No Devanagari digits, and a letter with a nukta is written as two characters. No space before a danda.
  wrongCharacters:
    /[^\p{Script=Latin}\p{Script=Devanagari}\p{Script=Common}]|[\u0958-\u095f\u0966-\u096f]|[\p{L}\p{M}] ।/u,
  wrongWords: /(?<![\p{L}\p{M}])(तुम|तुम्हें|तुम्हार[ाीे]|तू|तुझे|तेर[ाीे])(?![\p{L}\p{M}])/u,
  quotes: [["“", "”"]],
  ends: { ".": "।", "?": "?", "!": "!" },
  glossary: {
    approval: /मंज़ूर/,
    bot: /बॉट/,
    engine: /इंजन/,
    model: /मॉडल/,
    routine: /रूटीन/,
    settings: /सेटिंग/,
    skill: /कौशल/,
    team: /टीम/,
    thread: /थ्रेड/,
    workspace: /वर्कस्पेस/,
  },
  exceptions: {
    glossary: [
      // In the English text, "routine actions" means everyday actions, not the routines feature.
      "approvalMode.auto.desc",
      // In these texts, "bots" occurs only in the address bots.example.com.
      "remote.client.server.invalidLink",
      "settings.domain.enterDomain",
      "settings.domain.proxy",
    ],
    // These texts are examples of user input, and a choice on the login screen of Ubuntu.
    letters: ["computer.linux.waylandXorg", "computer.preview.placeholder", "connectors.quarnel.keyPlaceholder"],
  },
};
