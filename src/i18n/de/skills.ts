import type { MessageTable } from "../en";

export const skills = {
  "skills.learned.hintOn":
    "Speichere einen Prüflauf eines Bots über die Karte „Prüfung“ als Skill, oder importiere unten einen Skill.",
  "skills.learned.hintOff":
    "Das Entwerfen von Skills ist aus, aber Skills, die du schon eingeschaltet hast, verwaltest du weiterhin hier.",
} satisfies MessageTable;
