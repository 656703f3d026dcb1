import type { MessageTable } from "../en";

export const search = {
  "search.messages": "訊息",
  "search.groups": "群組",
  "search.none": "沒有符合「{query}」的訊息。",
  "search.noneLoaded": "已載入的對話串中沒有符合「{query}」的訊息。開啟較舊的對話串，就能一併搜尋。",
  "search.partial": "只搜尋了已載入的對話串。開啟較舊的對話串，就能一併搜尋。",
  "search.failed": "無法搜尋：{reason}",
  "search.otherVersion": "其他版本",
  "search.palette": "命令面板",
  "search.placeholder": "搜尋機器人、群組、訊息…",
  "search.empty": "還沒有對話",
  "search.nothing": "沒有符合「{query}」的機器人、群組或已載入的訊息",
} satisfies MessageTable;
