import type { MessageTable } from "../en";

export const agentImport = {
  "agentImport.title": "Grok Bot から読み込む",
  "agentImport.description":
    "Grok Bot のエージェントを移行します。指示、アバター、スキル、ルーティン、記憶が引き継がれます。",
} satisfies MessageTable;
