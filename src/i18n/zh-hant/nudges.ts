import type { MessageTable } from "../en";

export const nudges = {
  "nudges.label.nice": "太棒了",
  "nudges.label.tip": "提示",
  "nudges.dismiss": "關閉",
  "nudges.gotIt": "知道了",
  "nudges.tips.plan": "在訊息輸入框中輸入 /：使用 /plan 可讓機器人先列出步驟，等你同意後再開始。",
  "nudges.tips.mascot": "輕觸聊天頂端的機器人頭像，看看它正在做什麼，以及負責什麼。",
  "nudges.tips.goals": "在「職責」中交給機器人一件要照看的事，它就會主動跟進。",
  "nudges.tips.quick": "隨時隨地都能詢問任何機器人：按下快速切換的快速鍵，然後輸入 @名稱 和你的問題。",
  "nudges.tips.today": "「今天」（在側邊欄的工具中）會顯示什麼需要你處理、誰正在工作，以及接下來要做什麼。",
  "nudges.tips.branch": "想讓回覆換個方向？使用訊息上的「Branch from here」，從那裡開始新的對話串。",
  "nudges.tips.quiet": "在「設定」中設定勿擾時段，機器人會繼續工作，但不會在夜間跳出通知。",
  "nudges.milestones.firstGoal": "你的第一個長期目標。從現在起由你的機器人照看。",
  "nudges.milestones.firstRoutine": "你的第一項例行工作。從現在起它會自動執行。",
  "nudges.milestones.tenThreads": "已經有十段對話了。你的機器人正逐漸熟悉你的工作方式。",
  "nudges.milestones.team": "三個機器人的團隊。試試用群組聊天讓它們一起工作。",
} satisfies MessageTable;
