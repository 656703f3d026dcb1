import type { MessageTable } from "../en";

export const liveCall = {
  "liveCall.header": "Дзвінок наживо з {name} · {minutes} хв",
  "liveCall.you": "Ви",
  "liveCall.toolImage": "Результат {name}",
  "liveCall.summary": "Рядків: {lines}",
  "liveCall.open": "Відкрити стенограму",
  "liveCall.close": "Згорнути стенограму",
  "liveCall.callAgain": "Зателефонувати ще раз",
  "liveCall.copy": "Копіювати стенограму",
  "liveCall.copied": "Скопійовано",
} satisfies MessageTable;
