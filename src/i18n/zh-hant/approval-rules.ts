import type { MessageTable } from "../en";

export const approvalRules = {
  "approvalRules.title": "哪些事需要你同意",
  "approvalRules.subtitle":
    "依操作類型選擇。「預設」會依照核准層級；設為「自動」時，{name} 在傳送或刪除任何內容前仍會先問你。",
  "approvalRules.defaultHint": "由核准層級決定：{choice}",
  "approvalRules.default": "預設 · {choice}",
  "approvalRules.choice.ask": "詢問",
  "approvalRules.choice.allow": "允許",
  "approvalRules.choice.block": "封鎖",
  "approvalRules.kind.send": "傳送或發佈",
  "approvalRules.kind.delete": "刪除",
  "approvalRules.kind.edit": "變更檔案",
  "approvalRules.kind.run": "執行指令",
  "approvalRules.kind.web": "瀏覽網路",
  "approvalRules.kind.computer": "使用這台電腦",
  "approvalRules.kind.self": "變更自己的設定",
  "approvalRules.kind.other": "其他所有操作",
  "approvalRules.kind.send.detail": "電子郵件、訊息、貼文、邀請",
  "approvalRules.kind.delete.detail": "移除檔案、記錄或訊息",
  "approvalRules.kind.edit.detail": "在它的電腦上寫入和編輯檔案",
  "approvalRules.kind.run.detail": "在它的電腦上執行程式和指令碼",
  "approvalRules.kind.web.detail": "擷取網頁和搜尋",
  "approvalRules.kind.computer.detail": "你自己的螢幕、檔案和應用程式",
  "approvalRules.kind.self.detail": "它的例行工作、技能、個人資料和模型",
  "approvalRules.kind.other.detail": "不屬於以上任何一類的操作",
} satisfies MessageTable;
