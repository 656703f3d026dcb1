import type { MessageTable } from "../en";

export const voice = {
  "voice.grok.label": "Grok (xAI)",
  "voice.grok.host": "Host · Grok",
  "voice.grok.sharedKey": "Grok usa la clave de xAI que ya tiene el espacio de trabajo.",
  "voice.grok.ready": "La clave de xAI está guardada. Grok detecta el idioma hablado a partir de tu texto.",
  "voice.grok.missingKey": "Añade una clave de API de xAI en Ajustes → Conexiones en el host para usar la voz de Grok.",
  "voice.start": "Grabar un mensaje de voz",
  "voice.startHint": "Mantén pulsado para hablar o toca para grabar un mensaje de voz (Ctrl+Shift+D)",
  "voice.send": "Enviar el mensaje de voz",
  "voice.sendHint": "Envía este mensaje de voz · Esc lo descarta",
  "voice.noTranscript": "Mensaje de voz (sin transcripción)",
  "voice.uploadFailed": "No se pudo subir la grabación",
  "voice.play": "Reproducir",
  "voice.playMessage": "Reproducir la grabación",
  "voice.pause": "Pausar",
  "voice.position": "Posición de reproducción",
  "voice.unavailable": "Grabación no disponible",
} satisfies MessageTable;
