import type { MessageTable } from "../en";

export const backup = {
  "backup.scope":
    "此工作区的密码保护备份：机器人、对话、指令、本地文件和非机密设置。还包括此浏览器中的草稿和偏好设置。",
  "backup.excluded":
    "不包括已保存的账户凭据和连接：请在另一台电脑上重新连接你的账户。那里已有的凭据保持不变。外部命令行工具的登录和远程虚拟电脑的磁盘也不包括在内。",
  "backup.privacy":
    "聊天、草稿和用户文件不会自动隐去敏感内容，其中可能含有粘贴进来的机密。请妥善保管此备份，并安全保存其密码；密码无法找回。",
  "backup.export": "导出完整备份",
  "backup.passwordHint": "请使用至少 12 个字符的密码。导入此备份时需要用到它。",
  "backup.exportPassword": "备份密码",
  "backup.confirmPassword": "确认备份密码",
  "backup.exporting": "正在创建加密备份…",
  "backup.downloadAgain": "下载 {filename}",
  "backup.import": "导入备份",
  "backup.importHint":
    "选择一个加密的 .vymbackup 文件，并在更改任何内容之前先进行验证。备份最多支持 10 GB 的工作区数据。较早的团队备份和可共享的模板仍可从“配方”中导入。",
  "backup.file": "备份文件",
  "backup.importPassword": "此备份的密码",
  "backup.validate": "验证备份",
  "backup.validating": "正在验证备份…",
  "backup.preview": "已验证的备份",
  "backup.date": "创建时间",
  "backup.version": "应用版本",
  "backup.bots": "机器人",
  "backup.groups": "群组",
  "backup.threads": "会话",
  "backup.messages": "消息",
  "backup.files": "文件",
  "backup.bytes": "未压缩字节数",
  "backup.exclusions": "不包括",
  "backup.replaceWarning":
    "这会替换当前工作区，而不是合并。替换前会保留一份当前工作区的安全备份，可用于恢复。需要重启。",
  "backup.trustWarning":
    "请只恢复你信任的备份：指令、技能和机器人权限也会一并恢复。请按需重新连接账户。例行任务、webhook 和日历调用恢复后处于暂停状态；未完成的工作不会继续。",
  "backup.confirmReplace": "输入 REPLACE 以确认",
  "backup.replace": "替换工作区",
  "backup.restoring": "正在准备替换…",
  "backup.restart":
    "备份已准备好恢复。请完全退出 Orvane Zoravar 并重新打开，以完成恢复。如果是自托管服务器，请重启服务器进程，然后重新加载此浏览器。仅关闭此窗口是不够的。",
  "backup.recovering": "正在恢复此浏览器保存的草稿和偏好设置…",
  "backup.skipDrafts": "继续，不恢复草稿",
  "backup.skipDraftsHint": "保留此浏览器当前的草稿和偏好设置。这不会撤销工作区的恢复。",
  "backup.serverBusy": "已有工作区备份操作正在运行。",
  "backup.checkStatus": "正在检查备份是否可用…",
} satisfies MessageTable;
