import type { MessageTable } from "../en";

export const avatar = {
  "avatar.styleNote": "Стиль «Класичний» або «Плюшевий» задається для всіх ботів у розділі",
  "avatar.styleNoteLink": "Вигляд",
} satisfies MessageTable;
