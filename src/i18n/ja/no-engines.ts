import type { MessageTable } from "../en";

export const noEngines = {
  "noEngines.title": "AI エンジンをインストールして始めましょう",
  "noEngines.intro":
    "{app} は独自のモデルを備えていません。ボットは、このコンピューターにインストールされた AI CLI で、既存のログイン情報を使って動きます。次のいずれかを設定すると、ボットが動き始めます。",
} satisfies MessageTable;
