import type { MessageTable } from "../en";

export const newBot = {
  "newBot.profileFailed":
    "ボットは作成されましたが、プリセットを完全には適用できませんでした。設定で指示を確認してください：{error}",
  "newBot.intro": "仕事の種類から始めることも、白紙から始めることもできます。後からすべて変更できます。",
  "newBot.blank": "白紙のボット",
  "newBot.blankDescription": "プリセットの指示はありません。/setup を送ると、役割を決められます。",
} satisfies MessageTable;
