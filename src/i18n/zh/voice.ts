import type { MessageTable } from "../en";

export const voice = {
  "voice.grok.label": "Grok (xAI)",
  "voice.grok.host": "主机 · Grok",
  "voice.grok.sharedKey": "Grok 使用工作区现有的 xAI 密钥。",
  "voice.grok.ready": "xAI 密钥已保存。Grok 会根据你的文本识别要朗读的语言。",
  "voice.grok.missingKey": "请在主机的“设置 → 连接”中添加 xAI API 密钥，以使用 Grok 语音。",
  "voice.start": "录制语音消息",
  "voice.startHint": "按住说话，或点按录制语音消息（Ctrl+Shift+D）",
  "voice.send": "发送语音消息",
  "voice.sendHint": "发送此语音消息 · 按 Esc 放弃",
  "voice.noTranscript": "语音消息（无文字记录）",
  "voice.uploadFailed": "无法上传录音",
  "voice.play": "播放",
  "voice.playMessage": "播放录音",
  "voice.pause": "暂停",
  "voice.position": "播放位置",
  "voice.unavailable": "录音不可用",
} satisfies MessageTable;
