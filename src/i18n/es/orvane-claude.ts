import type { MessageTable } from "../en";

export const orvaneClaude = {
  "orvaneClaude.signInOnWeb":
    "Suscripción a Claude: inicia sesión en Claude para esta sesión en la web y podrás usar aquí tus modelos de Claude.",
} satisfies MessageTable;
