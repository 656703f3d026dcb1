import type { MessageTable } from "../en";

export const steer = {
  "steer.screen": "画面を見る",
  "steer.status": "進み具合は？",
  "steer.pause": "このステップの後で一時停止",
  "steer.screen.say": "今の画面をスクリーンショットで見せてください。それから作業を続けてください。",
  "steer.status.say": "今どこまで進んでいるかを一行で教えてください。それから作業を続けてください。",
  "steer.pause.say":
    "今のステップを終えたら一時停止してください。どこまで進んだかを伝え、私の返事を待ってから先に進んでください。",
} satisfies MessageTable;
