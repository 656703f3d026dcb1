import type { MessageTable } from "../en";

export const threadScope = {
  "threadScope.label": "Welche Threads angezeigt werden",
  "threadScope.mine": "Meine",
  "threadScope.shared": "Geteilt",
  "threadScope.automated": "Automatisiert",
  "threadScope.all": "Alle",
  "threadScope.openNow": "Gerade geöffnet",
  "threadScope.sharedBy": "Geteilt von {name}",
  "threadScope.sharedThread": "Geteilter Thread",
  "threadScope.automatedBy": "Automatisiert: {name}",
  "threadScope.automatedRun": "Automatische Ausführung",
  "threadScope.empty.mine": "Noch keiner von dir. Versuch es mit „Alle“.",
  "threadScope.empty.shared": "Nichts mit dir geteilt.",
  "threadScope.empty.automated": "Noch keine automatischen Ausführungen.",
} satisfies MessageTable;
