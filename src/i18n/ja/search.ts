import type { MessageTable } from "../en";

export const search = {
  "search.messages": "メッセージ",
  "search.groups": "グループ",
  "search.none": "「{query}」に一致するメッセージはありません。",
  "search.noneLoaded":
    "これまでに読み込まれたスレッドには「{query}」に一致するメッセージがありません。古いスレッドも検索するには、そのスレッドを開いてください。",
  "search.partial":
    "これまでに読み込まれたスレッドだけを検索しました。古いスレッドも検索するには、そのスレッドを開いてください。",
  "search.failed": "検索できませんでした：{reason}",
  "search.otherVersion": "別のバージョン",
  "search.palette": "コマンドパレット",
  "search.placeholder": "ボット、グループ、メッセージを検索…",
  "search.empty": "会話はまだありません",
  "search.nothing": "「{query}」に一致するボット、グループ、読み込み済みのメッセージはありません",
} satisfies MessageTable;
