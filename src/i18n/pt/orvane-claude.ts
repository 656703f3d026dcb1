import type { MessageTable } from "../en";

export const orvaneClaude = {
  "orvaneClaude.signInOnWeb":
    "Assinatura do Claude: entre no Claude na web nesta sessão para usar seus modelos Claude aqui.",
} satisfies MessageTable;
