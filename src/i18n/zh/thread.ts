import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "该会话已不存在。",
  "thread.goneShowing": "该会话已不存在，现在显示 {name}。",
} satisfies MessageTable;
