import type { MessageTable } from "../en";

export const browser = {
  "browser.notInstalled": "内置浏览器在 Orvane 上尚不可用——你的机器人会在它自己的云端电脑上浏览网页。",
  "browser.noEngine": "此服务器没有浏览器引擎。",
} satisfies MessageTable;
