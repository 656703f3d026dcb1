import type { MessageTable } from "../en";

export const nudges = {
  "nudges.label.nice": "いいですね",
  "nudges.label.tip": "ヒント",
  "nudges.dismiss": "閉じる",
  "nudges.gotIt": "わかりました",
  "nudges.tips.plan":
    "メッセージ欄に / を入力してみてください。/plan を使うと、ボットは手順を示し、あなたの了承を待ちます。",
  "nudges.tips.mascot": "チャットの上部にあるボットの顔をタップすると、今していることと担当業務がわかります。",
  "nudges.tips.goals": "［担当業務］でボットに仕事を任せると、ボットが自分から報告します。",
  "nudges.tips.quick":
    "どこからでもボットに質問できます。会話を切り替えるショートカットキーを押し、@名前 に続けて質問を入力してください。",
  "nudges.tips.today":
    "サイドバーのツールにある［今日］で、あなたの対応が必要なもの、作業中のボット、次の予定がわかります。",
  "nudges.tips.branch":
    "返信を別の方向に進めたいですか？メッセージの［Branch from here］を使うと、そこから新しいスレッドを始められます。",
  "nudges.tips.quiet": "［設定］で通知しない時間帯を決めておくと、ボットは夜もポップアップを出さずに作業を続けます。",
  "nudges.milestones.firstGoal": "最初の継続的な目標です。ここからはボットが受け持ちます。",
  "nudges.milestones.firstRoutine": "最初のルーティンです。これからは自動で実行されます。",
  "nudges.milestones.tenThreads": "会話が 10 件になりました。ボットはあなたの仕事の進め方を覚えてきています。",
  "nudges.milestones.team": "ボット 3 体のチームになりました。グループチャットで一緒に働いてもらいましょう。",
} satisfies MessageTable;
