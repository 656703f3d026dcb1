import type { MessageTable } from "../en";

export const skills = {
  "skills.learned.hintOn": "［検証］カードからボットの検証の実行をスキルとして保存するか、下で読み込んでください。",
  "skills.learned.hintOff": "スキルの作成はオフですが、すでに有効にしたスキルは引き続きここで管理できます。",
} satisfies MessageTable;
