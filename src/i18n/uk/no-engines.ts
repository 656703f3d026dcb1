import type { MessageTable } from "../en";

export const noEngines = {
  "noEngines.title": "Встановіть AI-конектор, щоб почати",
  "noEngines.intro":
    "{app} не має власної моделі — ваші боти працюють через AI-CLI, встановлений на цьому комп’ютері, з вашим наявним входом. Налаштуйте будь-який із них, і ваші боти оживуть.",
} satisfies MessageTable;
