import type { MessageTable } from "../en";

export const orvaneClaude = {
  "orvaneClaude.signInOnWeb":
    "Claude-Abo: Melde dich für diese Sitzung im Web bei Claude an, um hier deine Claude-Modelle zu verwenden.",
} satisfies MessageTable;
