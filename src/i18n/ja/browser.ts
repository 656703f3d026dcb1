import type { MessageTable } from "../en";

export const browser = {
  "browser.notInstalled":
    "内蔵ブラウザーは Orvane ではまだ利用できません。ボットは自分のクラウドコンピューターからウェブを閲覧します。",
  "browser.noEngine": "このサーバーにはブラウザーエンジンがありません。",
} satisfies MessageTable;
