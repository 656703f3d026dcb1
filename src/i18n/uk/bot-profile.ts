import type { MessageTable } from "../en";

export const botProfile = {
  "botProfile.aria": "Профіль {name}",
  "botProfile.looksAfter": "За що відповідає",
  "botProfile.newThread": "Нова розмова",
  "botProfile.responsibilities": "Обов’язки",
  "botProfile.responsibilitiesDetail": "Цілі, розклад і те, що його будить",
  "botProfile.kick": "Підштовхнути",
  "botProfile.kickDetail": "Застряг? Зупинити цей запит і підключитися знову",
  "botProfile.allSettings": "Усі налаштування",
} satisfies MessageTable;
