import type { MessageTable } from "../en";

export const threadScope = {
  "threadScope.label": "表示するスレッド",
  "threadScope.mine": "自分のスレッド",
  "threadScope.shared": "共有",
  "threadScope.automated": "自動",
  "threadScope.all": "すべて",
  "threadScope.openNow": "現在開いているスレッド",
  "threadScope.sharedBy": "{name} が共有",
  "threadScope.sharedThread": "共有スレッド",
  "threadScope.automatedBy": "自動：{name}",
  "threadScope.automatedRun": "自動実行",
  "threadScope.empty.mine": "自分のスレッドはまだありません。［すべて］をお試しください。",
  "threadScope.empty.shared": "共有されているものはありません。",
  "threadScope.empty.automated": "自動実行はまだありません。",
} satisfies MessageTable;
