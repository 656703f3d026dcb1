import type { MessageTable } from "../en";

export const browser = {
  "browser.notInstalled": "Orvane 上尚未提供內建瀏覽器；你的機器人會從它自己的雲端電腦瀏覽網路。",
  "browser.noEngine": "這台伺服器沒有瀏覽器引擎。",
} satisfies MessageTable;
