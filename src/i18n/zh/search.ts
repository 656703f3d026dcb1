import type { MessageTable } from "../en";

export const search = {
  "search.messages": "消息",
  "search.groups": "群组",
  "search.none": "没有与“{query}”匹配的消息。",
  "search.noneLoaded": "已加载的会话中没有与“{query}”匹配的消息。打开较早的会话，即可一并搜索。",
  "search.partial": "仅搜索了已加载的会话。打开较早的会话，即可一并搜索。",
  "search.failed": "无法搜索：{reason}",
  "search.otherVersion": "其他版本",
  "search.palette": "命令面板",
  "search.placeholder": "搜索机器人、群组、消息…",
  "search.empty": "还没有对话",
  "search.nothing": "没有与“{query}”匹配的机器人、群组或已加载的消息",
} satisfies MessageTable;
