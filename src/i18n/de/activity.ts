import type { MessageTable } from "../en";

export const activity = {
  "activity.title": "{name} · Aktivität",
  "activity.show": "Aktivität anzeigen",
  "activity.close": "Aktivität schließen",
  "activity.empty": "Noch nichts. Schritte erscheinen hier live, während der Bot arbeitet.",
} satisfies MessageTable;
