import type { MessageTable } from "../en";

export const peek = {
  "peek.computer": "コンピューター",
  "peek.working": "作業中…",
  "peek.larger": "画面を大きく表示",
  "peek.smaller": "画面を小さく表示",
  "peek.screenAlt": "ボットの画面",
} satisfies MessageTable;
