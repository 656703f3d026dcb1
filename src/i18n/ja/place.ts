import type { MessageTable } from "../en";

export const place = {
  "place.cloud": "クラウドコンピューター",
  "place.vm": "ローカル VM",
  "place.local": "このコンピューター",
  "place.browser": "ブラウザー",
  "place.auto": "自動",
  "place.off": "オフ",
  "place.chipTitle": "このスレッドの作業場所",
  "place.chipAria": "このスレッドの作業場所：{place}",
  "place.pinnedHere": "このスレッドで設定",
  "place.fromBot": "ボットの設定に従う",
  "place.live": "使用中",
  "place.busy": "現在のターンが終わってから変更してください。",
  "place.offHint": "ボットはコンピューターを使わずに作業します。ボットの設定で変更できます。",
  "place.followBot": "ボットと同じ",
  "place.followBotDetail": "ボット自身の設定を使います（現在：{place}）",
  "place.unavailable": "まだ設定されていません",
  "place.pinnedNote": "この会話の作業場所は固定されています（{place}）。入力欄から変更できます。",
} satisfies MessageTable;
