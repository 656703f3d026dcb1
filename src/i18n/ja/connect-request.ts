import type { MessageTable } from "../en";

export const connectRequest = {
  "connectRequest.yourBot": "ボット",
  "connectRequest.needs": "{name} がこの作業に {app} を必要としています",
  "connectRequest.signIn":
    "{host} でサインインしてください。Orvane にパスワードが見えることはなく、［接続済みアプリ］でいつでも接続を解除できます。",
  "connectRequest.appPage": "{app} のページ",
  "connectRequest.connect": "{app} を接続",
  "connectRequest.openAgain": "{app} をもう一度開く",
  "connectRequest.ready": "送信できます",
  "connectRequest.done": "完了。続けるよう伝える",
} satisfies MessageTable;
