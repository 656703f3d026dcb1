import { DE_MESSAGES } from "../de";
import type { LanguageChecks } from "./language-checks";

export const german: LanguageChecks = {
  name: "German",
  table: DE_MESSAGES,
  isComplete: true,
  letters: /\p{Script=Latin}/u,
  wrongCharacters: /[^\p{Script=Latin}\p{Script=Common}]/u,
  // The texts address the user as "du". The formal "Sie" is allowed at the start of a sentence, where it can mean
  // "they" or "it".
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
    // These texts end with an abbreviation.
    ends: [
      "approvalMode.custom.chip",
      "chat.usage.tokens",
      "computer.routine.everyMin",
      "liveCall.header",
      "remote.serverPairing.daysAgo",
      "remote.serverPairing.hoursAgo",
      "remote.serverPairing.minutesAgo",
      "remote.time.days",
      "remote.time.hours",
      "remote.time.minutes",
      "responsibilities.schedule.everyMinutes",
    ],
    english: ["companyBackup.title", "task.switchWithUsage", "vm.cloud.sleepBlocked"],
    glossary: ["approvalMode.auto.desc"],
  },
};
