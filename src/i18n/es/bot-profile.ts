import type { MessageTable } from "../en";

export const botProfile = {
  "botProfile.aria": "Perfil de {name}",
  "botProfile.looksAfter": "Se ocupa de",
  "botProfile.newThread": "Nuevo hilo",
  "botProfile.responsibilities": "Responsabilidades",
  "botProfile.responsibilitiesDetail": "Objetivos, horario y qué lo despierta",
  "botProfile.kick": "Reactivar",
  "botProfile.kickDetail": "¿Se ha atascado? Detén este turno y vuelve a conectar",
  "botProfile.allSettings": "Todos los ajustes",
} satisfies MessageTable;
