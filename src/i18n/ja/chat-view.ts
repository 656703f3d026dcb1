import type { MessageTable } from "../en";

export const chatView = {
  "chatView.newMessages": "新着",
  "chatView.newMessagesAria": "新着メッセージ",
  "chatView.stopped": "停止しました",
  "chatView.error.details": "詳細",
  "chatView.error.unreachable": "Orvane に接続できませんでした。接続を確認して、もう一度お試しください。",
  "chatView.error.rateLimited": "リクエストが多すぎます。少し待ってから、もう一度お試しください。",
  "chatView.error.busy": "サービスが混み合っています。しばらくしてからもう一度お試しください。",
  "chatView.error.connection": "接続が切れました。もう一度お試しください。",
  "chatView.error.timeout": "時間がかかりすぎました。もう一度お試しください。",
  "chatView.error.access": "アクセスが拒否されました。サインインを確認して、もう一度お試しください。",
  "chatView.error.notFound": "見つかりませんでした。削除された可能性があります。",
  "chatView.error.tooLarge": "サイズが大きすぎて送信できません。",
  "chatView.error.server": "サーバー側で問題が発生しました。もう一度お試しください。",
  "chatView.error.generic": "問題が発生しました。もう一度お試しください。",
} satisfies MessageTable;
