import type { MessageTable } from "../en";

export const notification = {
  "notification.finished": "{name} の作業が完了しました",
  "notification.question": "{name} から質問があります",
  "notification.failed": "{name} でエラーが発生しました",
  "notification.stopped": "{name} を停止しました",
  "notification.steered": "{name} に別のデバイスから指示がありました",
} satisfies MessageTable;
