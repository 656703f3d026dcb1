import type { MessageTable } from "../en";

export const faceToFace = {
  "faceToFace.withName": "Habla en directo con {name}",
  "faceToFace.button": "En directo",
  "faceToFace.holdToTalk": "Mantén pulsado para hablar",
  "faceToFace.interrupt": "Toca para que deje de hablar",
  "faceToFace.fallback":
    "El reproductor de Sonvik todavía no está permitido en esta app, así que esta llamada va sin las herramientas de Sonvik.",
  "faceToFace.muteFailed": "No se ha podido cambiar el micrófono. Inténtalo de nuevo.",
  "faceToFace.talkFailed": "El botón para hablar no ha funcionado. Inténtalo de nuevo.",
  "faceToFace.connecting": "Conectando…",
  "faceToFace.notConnected": "Sin conexión",
  "faceToFace.speaking": "Hablando",
  "faceToFace.listening": "Escuchando",
  "faceToFace.youreTalking": "Estás hablando",
  "faceToFace.muted": "Silenciado",
  "faceToFace.saving": "Guardando la llamada…",
  "faceToFace.end": "Terminar",
  "faceToFace.endHint": "Terminar la llamada (Esc)",
  "faceToFace.endCall": "Terminar la llamada",
  "faceToFace.mute": "Silenciar",
  "faceToFace.unmute": "Activar el micrófono",
  "faceToFace.micBlocked":
    "Orvane no puede usar tu micrófono. Permítelo en la configuración de privacidad de tu equipo e inténtalo de nuevo.",
  "faceToFace.micBlockedPhone":
    "Orvane no puede usar tu micrófono. Actívalo en los Ajustes de tu teléfono → Aplicaciones → Orvane → Permisos e inténtalo de nuevo.",
  "faceToFace.tip": "Toca para empezar una llamada de voz. Cuando cuelgues, la llamada queda en este hilo.",
  "faceToFace.minimize": "Reducir la llamada",
  "faceToFace.bar": "En directo · {time} · {name} — toca para volver",
  "faceToFace.stop": "Detener",
  "faceToFace.tapToMute": "Toca para silenciar",
  "faceToFace.onlyOnce": "Solo la primera vez. Después, En directo empieza con un toque.",
  "faceToFace.retryTitle": "No se pudo conectar con Orvane",
  "faceToFace.retryBody":
    "Tu clave de Sonvik está a salvo; es solo que Orvane no respondió. Revisa tu conexión e inténtalo de nuevo.",
  "faceToFace.retry": "Intentar de nuevo",
  "faceToFace.connectTitle": "Habla con {name} en directo",
  "faceToFace.connectBody":
    "La voz en directo funciona con Sonvik. Conecta una vez una clave de Sonvik para este bot y llama desde cualquier hilo. Cuando cuelgues, la transcripción de la llamada queda en el hilo.",
} satisfies MessageTable;
