import type { MessageTable } from "../en";

export const voice = {
  "voice.grok.label": "Grok (xAI)",
  "voice.grok.host": "ホスト · Grok",
  "voice.grok.sharedKey": "Grok はワークスペースの既存の xAI キーを使用します。",
  "voice.grok.ready": "xAI キーは保存されています。Grok はテキストから話す言語を判別します。",
  "voice.grok.missingKey": "Grok の音声を使うには、ホストの［設定］→［接続］で xAI API キーを追加してください。",
  "voice.start": "音声メッセージを録音",
  "voice.startHint": "長押しで話すか、タップして音声メッセージを録音します（Ctrl+Shift+D）",
  "voice.send": "音声メッセージを送信",
  "voice.sendHint": "この音声メッセージを送信します · Esc で破棄",
  "voice.noTranscript": "音声メッセージ（文字起こしなし）",
  "voice.uploadFailed": "録音をアップロードできませんでした",
  "voice.play": "再生",
  "voice.playMessage": "録音を再生",
  "voice.pause": "一時停止",
  "voice.position": "再生位置",
  "voice.unavailable": "録音を利用できません",
} satisfies MessageTable;
