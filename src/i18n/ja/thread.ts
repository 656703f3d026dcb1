import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "そのスレッドはもうありません。",
  "thread.goneShowing": "そのスレッドはもうありません。代わりに {name} を表示しています。",
} satisfies MessageTable;
