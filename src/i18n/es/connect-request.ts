import type { MessageTable } from "../en";

export const connectRequest = {
  "connectRequest.yourBot": "Tu bot",
  "connectRequest.needs": "{name} necesita {app} para esto",
  "connectRequest.signIn":
    "Inicia sesión en {host}. Orvane nunca ve tu contraseña y puedes desconectar la app cuando quieras en Apps conectadas.",
  "connectRequest.appPage": "la página de {app}",
  "connectRequest.connect": "Conectar {app}",
  "connectRequest.openAgain": "Abrir {app} otra vez",
  "connectRequest.ready": "Listo para enviar",
  "connectRequest.done": "Hecho: dile que continúe",
} satisfies MessageTable;
