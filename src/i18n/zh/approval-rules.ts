import type { MessageTable } from "../en";

export const approvalRules = {
  "approvalRules.title": "哪些操作需要你同意",
  "approvalRules.subtitle":
    "按操作类型选择。“默认”遵循批准级别；设为“自动”时，{name} 在发送或删除任何内容前仍会先问你。",
  "approvalRules.defaultHint": "由批准级别决定：{choice}",
  "approvalRules.default": "默认 · {choice}",
  "approvalRules.choice.ask": "询问",
  "approvalRules.choice.allow": "允许",
  "approvalRules.choice.block": "阻止",
  "approvalRules.kind.send": "发送或发布",
  "approvalRules.kind.delete": "删除",
  "approvalRules.kind.edit": "更改文件",
  "approvalRules.kind.run": "执行命令",
  "approvalRules.kind.web": "访问网页",
  "approvalRules.kind.computer": "使用这台电脑",
  "approvalRules.kind.self": "更改自己的配置",
  "approvalRules.kind.other": "其他所有操作",
  "approvalRules.kind.send.detail": "电子邮件、消息、帖子、邀请",
  "approvalRules.kind.delete.detail": "移除文件、记录或消息",
  "approvalRules.kind.edit.detail": "在它的电脑上写入和编辑文件",
  "approvalRules.kind.run.detail": "在它的电脑上运行程序和脚本",
  "approvalRules.kind.web.detail": "获取网页和搜索",
  "approvalRules.kind.computer.detail": "你自己的屏幕、文件和应用",
  "approvalRules.kind.self.detail": "它的例行任务、技能、资料和模型",
  "approvalRules.kind.other.detail": "不属于以上任何一类的操作",
} satisfies MessageTable;
