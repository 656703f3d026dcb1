import type { MessageTable } from "../en";

export const orvaneClaude = {
  "orvaneClaude.signInOnWeb":
    "Abonnement Claude : connectez-vous à Claude pour cette session sur le web afin d’utiliser vos modèles Claude ici.",
} satisfies MessageTable;
