import type { MessageTable } from "../en";

export const chatView = {
  "chatView.newMessages": "新消息",
  "chatView.newMessagesAria": "新消息",
  "chatView.stopped": "已停止",
  "chatView.error.details": "详细信息",
  "chatView.error.unreachable": "无法连接 Orvane。请检查网络连接后重试。",
  "chatView.error.rateLimited": "当前请求过多。请稍候再试。",
  "chatView.error.busy": "服务繁忙。请稍后再试。",
  "chatView.error.connection": "连接已断开。请重试。",
  "chatView.error.timeout": "耗时过长。请重试。",
  "chatView.error.access": "访问被拒绝。请检查登录状态后重试。",
  "chatView.error.notFound": "未找到。它可能已被移除。",
  "chatView.error.tooLarge": "内容过大，无法发送。",
  "chatView.error.server": "对方服务出错。请重试。",
  "chatView.error.generic": "出了点问题。请重试。",
} satisfies MessageTable;
