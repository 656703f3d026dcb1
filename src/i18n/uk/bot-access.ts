import type { MessageTable } from "../en";

export const botAccess = {
  "botAccess.mcpDescription": "Виберіть, якими серверами MCP може користуватися цей бот.",
  "botAccess.mcpRefreshError": "Не вдалося оновити список серверів MCP. Спробуйте ще раз.",
  "botAccess.mcpEmpty": "Серверів MCP поки немає. Додайте сервер, щоб дати цьому боту його інструменти.",
  "botAccess.mcpDisabled": "Вимкнено для всіх ботів",
  "botAccess.mcpAllow": "Дозволити цьому боту користуватися {name}",
  "botAccess.mcpAdd": "Додати сервер MCP…",
  "botAccess.mcpUseAll": "Користуватися всіма серверами MCP",
  "botAccess.mcpBusy": "Зупиніть запит цього бота, перш ніж змінювати його сервери MCP",
  "botAccess.connectApp": "Підключити застосунок…",
} satisfies MessageTable;
