import type { MessageTable } from "../en";

export const connectRequest = {
  "connectRequest.yourBot": "Seu bot",
  "connectRequest.needs": "{name} precisa de {app} para isto",
  "connectRequest.signIn":
    "Faça login em {host}. O Orvane nunca vê sua senha, e você pode desconectar quando quiser em Apps conectados.",
  "connectRequest.appPage": "uma página de {app}",
  "connectRequest.connect": "Conectar {app}",
  "connectRequest.openAgain": "Abrir {app} novamente",
  "connectRequest.ready": "Pronto para enviar",
  "connectRequest.done": "Pronto — diga ao bot para continuar",
} satisfies MessageTable;
