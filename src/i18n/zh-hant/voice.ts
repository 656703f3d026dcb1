import type { MessageTable } from "../en";

export const voice = {
  "voice.grok.label": "Grok (xAI)",
  "voice.grok.host": "主機 · Grok",
  "voice.grok.sharedKey": "Grok 會使用工作區現有的 xAI 金鑰。",
  "voice.grok.ready": "xAI 金鑰已儲存。Grok 會從你的文字偵測要朗讀的語言。",
  "voice.grok.missingKey": "請在主機的「設定 → 連線」中新增 xAI API 金鑰，以使用 Grok 語音。",
  "voice.start": "錄製語音訊息",
  "voice.startHint": "按住說話，或輕觸即可錄製語音訊息（Ctrl+Shift+D）",
  "voice.send": "傳送語音訊息",
  "voice.sendHint": "傳送這則語音訊息 · 按 Esc 捨棄",
  "voice.noTranscript": "語音訊息（沒有逐字稿）",
  "voice.uploadFailed": "無法上傳錄音",
  "voice.play": "播放",
  "voice.playMessage": "播放錄音",
  "voice.pause": "暫停",
  "voice.position": "播放位置",
  "voice.unavailable": "無法播放錄音",
} satisfies MessageTable;
