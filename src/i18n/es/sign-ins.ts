import type { MessageTable } from "../en";

export const signIns = {
  "signIns.title": "Inicios de sesión guardados",
  "signIns.open": "Inicia sesión y cierra esa ventana para conservarla",
  "signIns.error": "No se pudo abrir: {error}",
  "signIns.signedIn": "Sesión iniciada en: {sites}",
  "signIns.empty": "Inicia sesión una vez; los bots empiezan con la sesión iniciada. Nunca ven tu contraseña",
  "signIns.clearHint": "Olvidar todos los inicios de sesión guardados",
  "signIns.clear": "Borrar",
  "signIns.show": "Mostrar",
  "signIns.add": "Añadir",
  "signIns.signIn": "Iniciar sesión",
} satisfies MessageTable;
