import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "該對話串已不存在。",
  "thread.goneShowing": "該對話串已不存在，改為顯示 {name}。",
} satisfies MessageTable;
