import type { MessageTable } from "../en";

export const signIns = {
  "signIns.title": "已保存的登录",
  "signIns.open": "请登录，然后关闭该窗口以保留登录",
  "signIns.error": "无法打开：{error}",
  "signIns.signedIn": "已登录：{sites}",
  "signIns.empty": "登录一次，之后机器人启动时即已登录。它们绝不会看到你的密码",
  "signIns.clearHint": "清除所有已保存的登录",
  "signIns.clear": "清除",
  "signIns.show": "显示",
  "signIns.add": "添加",
  "signIns.signIn": "登录",
} satisfies MessageTable;
