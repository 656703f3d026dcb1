import type { MessageTable } from "../en";

export const voice = {
  "voice.grok.label": "Grok (xAI)",
  "voice.grok.host": "Хост · Grok",
  "voice.grok.sharedKey": "Grok використовує наявний ключ xAI робочого простору.",
  "voice.grok.ready": "Ключ xAI збережено. Grok визначає мову мовлення за вашим текстом.",
  "voice.grok.missingKey": "Щоб користуватися голосом Grok, додайте ключ API xAI на хості: Налаштування → Підключення.",
  "voice.start": "Записати голосове повідомлення",
  "voice.startHint": "Утримуйте, щоб говорити, або торкніться, щоб записати голосове повідомлення (Ctrl+Shift+D)",
  "voice.send": "Надіслати голосове повідомлення",
  "voice.sendHint": "Надіслати це голосове повідомлення · Esc — відкинути його",
  "voice.noTranscript": "Голосове повідомлення (без тексту)",
  "voice.uploadFailed": "Не вдалося вивантажити запис",
  "voice.play": "Відтворити",
  "voice.playMessage": "Відтворити запис",
  "voice.pause": "Призупинити",
  "voice.position": "Позиція відтворення",
  "voice.unavailable": "Запис недоступний",
} satisfies MessageTable;
