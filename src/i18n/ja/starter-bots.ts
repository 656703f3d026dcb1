import type { MessageTable } from "../en";

export const starterBots = {
  "starterBots.assistant.title": "総合アシスタント",
  "starterBots.assistant.description": "質問に答え、文章を下書きし、任せた仕事を何でも引き受けます。",
  "starterBots.inbox.title": "メールの整理",
  "starterBots.inbox.description": "受信トレイを読み、対応が必要なものに印を付け、承認用に返信を下書きします。",
  "starterBots.research.title": "リサーチ担当",
  "starterBots.research.description": "ウェブとあなたのファイルを調べ、出典付きの要約を届けます。",
  "starterBots.coder.title": "コーディングの相棒",
  "starterBots.coder.description":
    "プロジェクトフォルダーの中で作業します。読み、編集し、テストを実行し、変更を説明します。",
  "starterBots.community.title": "コミュニティの見守り",
  "starterBots.community.description": "Discord、Slack、フォーラムを見守り、大事なことを予定どおりに報告します。",
  "starterBots.ops.title": "業務の進行管理",
  "starterBots.ops.description": "カレンダー、タスク、フォローアップを前に進め、遅れる前に知らせます。",
} satisfies MessageTable;
