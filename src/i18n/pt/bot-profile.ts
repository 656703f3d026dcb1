import type { MessageTable } from "../en";

export const botProfile = {
  "botProfile.aria": "Perfil de {name}",
  "botProfile.looksAfter": "Cuida de",
  "botProfile.newThread": "Nova conversa",
  "botProfile.responsibilities": "Responsabilidades",
  "botProfile.responsibilitiesDetail": "Objetivos, agenda e o que o acorda",
  "botProfile.kick": "Destravar",
  "botProfile.kickDetail": "Travou? Pare este turno e reconecte",
  "botProfile.allSettings": "Todas as configurações",
} satisfies MessageTable;
