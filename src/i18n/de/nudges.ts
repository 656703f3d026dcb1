import type { MessageTable } from "../en";

export const nudges = {
  "nudges.label.nice": "Schön",
  "nudges.label.tip": "Tipp",
  "nudges.dismiss": "Schließen",
  "nudges.gotIt": "Verstanden",
  "nudges.tips.plan": "Tippe / ins Nachrichtenfeld: Mit /plan legt ein Bot seine Schritte dar und wartet auf dein OK.",
  "nudges.tips.mascot":
    "Tippe oben im Chat auf das Gesicht eines Bots, um zu sehen, was er tut und worum er sich kümmert.",
  "nudges.tips.goals":
    "Gib einem Bot unter „Zuständigkeiten“ etwas, worum er sich kümmert, und er meldet sich von selbst.",
  "nudges.tips.quick":
    "Frag jeden Bot von überall: Drücke die Tasten für den Schnellwechsel, dann tippe @Name und deine Frage.",
  "nudges.tips.today":
    "„Heute“ (in den Werkzeugen der Seitenleiste) zeigt, was dich braucht, wer arbeitet und was als Nächstes kommt.",
  "nudges.tips.branch":
    "Soll eine Antwort in eine andere Richtung gehen? Mit „Branch from here“ an der Nachricht beginnst du dort einen neuen Thread.",
  "nudges.tips.quiet":
    "Stell in den Einstellungen Ruhezeiten ein, damit Bots weiterarbeiten, ohne sich nachts zu melden.",
  "nudges.milestones.firstGoal": "Dein erstes dauerhaftes Ziel. Ab jetzt kümmert sich dein Bot darum.",
  "nudges.milestones.firstRoutine": "Deine erste Routine. Ab jetzt läuft sie von selbst.",
  "nudges.milestones.tenThreads": "Zehn Unterhaltungen. Deine Bots lernen langsam, wie du arbeitest.",
  "nudges.milestones.team": "Ein Dreierteam. Probier einen Gruppenchat, damit sie zusammenarbeiten.",
} satisfies MessageTable;
