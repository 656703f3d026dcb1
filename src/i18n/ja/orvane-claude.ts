import type { MessageTable } from "../en";

export const orvaneClaude = {
  "orvaneClaude.signInOnWeb":
    "Claude のサブスクリプション：ここで Claude のモデルを使うには、ウェブでこのセッションの Claude にサインインしてください。",
} satisfies MessageTable;
