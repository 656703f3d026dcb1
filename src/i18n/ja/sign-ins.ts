import type { MessageTable } from "../en";

export const signIns = {
  "signIns.title": "保存したサインイン情報",
  "signIns.open": "サインインしてからそのウィンドウを閉じると、保存されます",
  "signIns.error": "開けませんでした：{error}",
  "signIns.signedIn": "サインイン済み：{sites}",
  "signIns.empty":
    "一度サインインすれば、ボットはサインイン済みの状態で始められます。パスワードがボットに見えることはありません",
  "signIns.clearHint": "保存したサインイン情報をすべて消去します",
  "signIns.clear": "消去",
  "signIns.show": "表示",
  "signIns.add": "追加",
  "signIns.signIn": "サインイン",
} satisfies MessageTable;
