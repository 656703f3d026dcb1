import type { MessageTable } from "../en";

export const nudges = {
  "nudges.label.nice": "真棒",
  "nudges.label.tip": "提示",
  "nudges.dismiss": "忽略",
  "nudges.gotIt": "知道了",
  "nudges.tips.plan": "在消息输入框中输入 /：使用 /plan 可让机器人先列出步骤，等你同意后再开始。",
  "nudges.tips.mascot": "点按聊天顶部的机器人头像，查看它正在做什么、负责什么。",
  "nudges.tips.goals": "在“职责”中给机器人安排一件要照看的事，它就会主动跟进。",
  "nudges.tips.quick": "随时随地向任何机器人提问：按下快速切换快捷键，然后输入 @名称 和你的问题。",
  "nudges.tips.today": "“今天”（在侧边栏的工具中）会显示什么需要你处理、谁在工作，以及接下来要做什么。",
  "nudges.tips.branch": "想让回复换个方向？使用消息上的“Branch from here”，从那里开始一个新会话。",
  "nudges.tips.quiet": "在“设置”中设定安静时段，机器人会继续工作，但不会在夜里弹出通知。",
  "nudges.milestones.firstGoal": "你的第一个长期目标。从现在起由你的机器人照看。",
  "nudges.milestones.firstRoutine": "你的第一个例行任务。从现在起它会自动运行。",
  "nudges.milestones.tenThreads": "已经有十次对话了。你的机器人正在熟悉你的工作方式。",
  "nudges.milestones.team": "三个机器人的团队。试试用群聊让它们一起工作。",
} satisfies MessageTable;
