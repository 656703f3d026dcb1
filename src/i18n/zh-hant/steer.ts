import type { MessageTable } from "../en";

export const steer = {
  "steer.screen": "讓我看看螢幕",
  "steer.status": "進行得如何？",
  "steer.pause": "這個步驟後暫停",
  "steer.screen.say": "讓我看看現在螢幕上的畫面（請擷取螢幕畫面），然後繼續。",
  "steer.status.say": "用一句話告訴我目前的進度，然後繼續。",
  "steer.pause.say": "先完成目前的步驟，然後暫停：告訴我進度，並等我回覆後再繼續。",
} satisfies MessageTable;
