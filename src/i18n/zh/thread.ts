import type { MessageTable } from "../en";

export const thread = {
  "thread.gone": "该会话已不存在。",
  "thread.goneShowing": "该会话已不存在，现在显示 {name}。",
  "thread.deletedElsewhere": "该会话已在别处删除",
  "thread.unsentKept": "你尚未发送的内容现在位于消息框中。",
} satisfies MessageTable;
