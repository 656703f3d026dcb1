import type { MessageTable } from "../en";

export const botSetup = {
  "botSetup.ideas": "設定のアイデア",
  "botSetup.optional": "このボットをカスタマイズする方法です（任意）。今すぐチャットを始められます。",
  "botSetup.withBot": "ボットと一緒に設定",
  "botSetup.help": "ボットがいくつか質問し、設定を手伝います。",
} satisfies MessageTable;
