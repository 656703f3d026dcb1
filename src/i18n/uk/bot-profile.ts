import type { MessageTable } from "../en";

export const botProfile = {
  "botProfile.aria": "Профіль {name}",
  "botProfile.looksAfter": "За що відповідає",
  "botProfile.newThread": "Нова розмова",
  "botProfile.responsibilities": "Обов’язки",
  "botProfile.responsibilitiesDetail": "Цілі, розклад і те, що його будить",
  "botProfile.kick": "Розворушити",
  "botProfile.kickDetail": "Застряг? Зупиніть цей запит і підключіться знову",
  "botProfile.allSettings": "Усі налаштування",
} satisfies MessageTable;
