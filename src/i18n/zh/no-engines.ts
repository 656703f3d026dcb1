import type { MessageTable } from "../en";

export const noEngines = {
  "noEngines.title": "安装 AI 引擎即可开始使用",
  "noEngines.intro":
    "{app} 本身不附带模型——你的机器人通过安装在这台电脑上的 AI 命令行工具运行，并使用你现有的登录。设置以下任意一种，你的机器人就能开始工作。",
} satisfies MessageTable;
