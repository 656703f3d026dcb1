import type { MessageTable } from "../en";

export const teamImport = {
  "teamImport.backupCopies":
    "Імпортовані боти й команди додаються як нові копії; назви, що повторюються, отримують номери.",
  "teamImport.newSection":
    "Додає нову команду для {name}. Наявні команди не змінюються; назви, що повторюються, отримують номери.",
} satisfies MessageTable;
