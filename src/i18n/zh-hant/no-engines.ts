import type { MessageTable } from "../en";

export const noEngines = {
  "noEngines.title": "安裝 AI 引擎即可開始使用",
  "noEngines.intro":
    "{app} 本身不附模型——你的機器人是透過安裝在這台電腦上的 AI CLI 執行，並使用你現有的登入。設定以下任一種，你的機器人就能開始工作。",
} satisfies MessageTable;
