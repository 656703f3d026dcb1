import type { MessageTable } from "../en";

export const faceToFace = {
  "faceToFace.withName": "{name} とライブで話す",
  "faceToFace.button": "ライブ",
  "faceToFace.holdToTalk": "長押しで話す",
  "faceToFace.interrupt": "タップで話を止める",
  "faceToFace.fallback":
    "このアプリでは、まだ Sonvik のプレイヤーが許可されていないため、この通話では Sonvik のツールを使えません。",
  "faceToFace.muteFailed": "マイクを切り替えられませんでした。もう一度お試しください。",
  "faceToFace.talkFailed": "押して話す操作が届きませんでした。もう一度お試しください。",
  "faceToFace.connecting": "接続しています…",
  "faceToFace.notConnected": "未接続",
  "faceToFace.speaking": "話しています",
  "faceToFace.listening": "聞いています",
  "faceToFace.youreTalking": "あなたが話しています",
  "faceToFace.muted": "ミュート中",
  "faceToFace.saving": "通話を保存しています…",
  "faceToFace.end": "終了",
  "faceToFace.endHint": "通話を終了（Esc）",
  "faceToFace.endCall": "通話を終了",
  "faceToFace.mute": "ミュート",
  "faceToFace.unmute": "ミュートを解除",
  "faceToFace.micBlocked":
    "Orvane はマイクを使えません。コンピューターのプライバシー設定で許可してから、もう一度お試しください。",
  "faceToFace.micBlockedPhone":
    "Orvane はマイクを使えません。スマートフォンの［設定］→［アプリ］→［Orvane］→［権限］でオンにしてから、もう一度お試しください。",
  "faceToFace.tip": "タップすると音声通話を始めます。通話を切ると、その内容がこのスレッドに届きます。",
  "faceToFace.minimize": "通話を小さく表示",
  "faceToFace.bar": "ライブ · {time} · {name} — タップで戻る",
  "faceToFace.stop": "停止",
  "faceToFace.tapToMute": "タップでミュート",
  "faceToFace.onlyOnce": "初回だけです。次からは、一度タップするだけでライブが始まります。",
  "faceToFace.retryTitle": "Orvane に接続できませんでした",
  "faceToFace.retryBody":
    "Sonvik キーは安全に保存されています。Orvane から応答がなかっただけです。接続を確認して、もう一度お試しください。",
  "faceToFace.retry": "もう一度試す",
  "faceToFace.connectTitle": "{name} とライブで話す",
  "faceToFace.connectBody":
    "ライブ音声は Sonvik で動きます。このボットに Sonvik キーを一度接続すれば、どのスレッドからでも通話できます。通話を切ると、文字起こしがスレッドに届きます。",
} satisfies MessageTable;
