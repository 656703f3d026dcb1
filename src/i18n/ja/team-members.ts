import type { MessageTable } from "../en";

export const teamMembers = {
  "teamMembers.role.owner": "オーナー",
  "teamMembers.role.admin": "管理者",
  "teamMembers.role.member": "メンバー",
  "teamMembers.loading": "チームを読み込んでいます…",
  "teamMembers.yourTeam": "あなたのチーム",
  "teamMembers.intro":
    "ここにいる全員が、この Orvane アカウントのボット（メモリーと接続済みのアプリを含む）と請求を共有します。",
  "teamMembers.canManage": "メンバーを招待したり、役割を変更したりできます。",
  "teamMembers.cannotManage": "あなたの役割は{role}です。チームを管理できるのは、オーナーか管理者です。",
  "teamMembers.emailAria": "招待する相手のメールアドレス",
  "teamMembers.roleAria": "役割",
  "teamMembers.invite": "招待",
  "teamMembers.members": "メンバー · {count}",
  "teamMembers.unknown": "不明",
  "teamMembers.joined": "参加日：{date}",
  "teamMembers.memberFallback": "メンバー",
  "teamMembers.roleFor": "{email} の役割",
  "teamMembers.removeAria": "{email} を外す",
  "teamMembers.removeHint": "チームから外す",
  "teamMembers.thisPerson": "この人",
  "teamMembers.removeConfirm":
    "{email} をチームから外しますか？チームのボットを使えなくなります。この人のルーティンと Webhook は一時停止されます。この人が接続したアプリのアカウントは、ボットから使えなくなります。",
  "teamMembers.renewTitle": "Webhook のアドレスを更新しますか？",
  "teamMembers.renewBody":
    "この人はチームの Webhook のアドレスを知っている可能性があります。更新すると古いアドレスはすぐに使えなくなるため、各連携に新しいアドレスを設定してください。",
  "teamMembers.renewConfirm": "アドレスを更新",
  "teamMembers.invited": "招待済み · 参加待ち",
  "teamMembers.expires": "{role} · 有効期限：{date}",
  "teamMembers.resendHint": "招待をもう一度送信",
  "teamMembers.resendAria": "{email} への招待を再送信",
  "teamMembers.cancelHint": "招待を取り消す",
  "teamMembers.cancelAria": "{email} への招待を取り消す",
} satisfies MessageTable;
