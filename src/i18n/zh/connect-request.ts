import type { MessageTable } from "../en";

export const connectRequest = {
  "connectRequest.yourBot": "你的机器人",
  "connectRequest.needs": "{name} 需要用 {app} 来完成此事",
  "connectRequest.signIn": "请在 {host} 上登录。Orvane 绝不会看到你的密码，你也可以随时在“已连接的应用”中断开连接。",
  "connectRequest.appPage": "{app} 的页面",
  "connectRequest.connect": "连接 {app}",
  "connectRequest.openAgain": "再次打开 {app}",
  "connectRequest.ready": "可以发送了",
  "connectRequest.done": "已完成——让它继续",
} satisfies MessageTable;
