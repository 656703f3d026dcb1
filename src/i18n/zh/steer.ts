import type { MessageTable } from "../en";

export const steer = {
  "steer.screen": "给我看看屏幕",
  "steer.status": "进展如何？",
  "steer.pause": "这一步之后暂停",
  "steer.screen.say": "给我看看现在屏幕上的内容（截个屏），然后继续。",
  "steer.status.say": "用一句话告诉我你做到哪里了，然后继续。",
  "steer.pause.say": "先完成当前这一步，然后暂停：告诉我你做到哪里了，等我回复后再继续。",
} satisfies MessageTable;
