import type { MessageTable } from "../en";

export const connectRequest = {
  "connectRequest.yourBot": "你的機器人",
  "connectRequest.needs": "{name} 需要用 {app} 來完成這件事",
  "connectRequest.signIn":
    "請在 {host} 上登入。Orvane 絕不會看到你的密碼，你也可以隨時從「已連結的應用程式」中斷連結。",
  "connectRequest.appPage": "{app} 的頁面",
  "connectRequest.connect": "連結 {app}",
  "connectRequest.openAgain": "再次開啟 {app}",
  "connectRequest.ready": "可以傳送了",
  "connectRequest.done": "已完成，請它繼續",
} satisfies MessageTable;
