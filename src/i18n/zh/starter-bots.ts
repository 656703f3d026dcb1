import type { MessageTable } from "../en";

export const starterBots = {
  "starterBots.assistant.title": "通用助手",
  "starterBots.assistant.description": "回答问题、起草文字，并处理你交给它的任何事情。",
  "starterBots.inbox.title": "邮件分类",
  "starterBots.inbox.description": "阅读你的收件箱，标出需要你处理的邮件，并起草回复供你批准。",
  "starterBots.research.title": "研究员",
  "starterBots.research.description": "查找网络和你的文件，带回一份附来源的简报。",
  "starterBots.coder.title": "编程伙伴",
  "starterBots.coder.description": "在项目文件夹中工作：阅读、编辑、运行测试、解释更改。",
  "starterBots.community.title": "社区观察员",
  "starterBots.community.description": "关注 Discord、Slack 或论坛，并按时间安排报告重要内容。",
  "starterBots.ops.title": "运营",
  "starterBots.ops.description": "让日历、任务和后续跟进保持推进；在事情延误前提醒你。",
} satisfies MessageTable;
