import type { MessageTable } from "../en";

export const threadScope = {
  "threadScope.label": "Які розмови показувати",
  "threadScope.mine": "Мої",
  "threadScope.shared": "Спільні",
  "threadScope.automated": "Автоматичні",
  "threadScope.all": "Усі",
  "threadScope.openNow": "Відкриті зараз",
  "threadScope.sharedBy": "Доступ надає {name}",
  "threadScope.sharedThread": "Спільна розмова",
  "threadScope.automatedBy": "Автоматично: {name}",
  "threadScope.automatedRun": "Автоматичний запуск",
  "threadScope.empty.mine": "Ваших поки немає. Спробуйте «Усі».",
  "threadScope.empty.shared": "З вами нічим не поділилися.",
  "threadScope.empty.automated": "Автоматичних запусків поки немає.",
} satisfies MessageTable;
