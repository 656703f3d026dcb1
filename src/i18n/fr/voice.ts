import type { MessageTable } from "../en";

export const voice = {
  "voice.grok.label": "Grok (xAI)",
  "voice.grok.host": "Hôte · Grok",
  "voice.grok.sharedKey": "Grok utilise la clé xAI existante de l’espace de travail.",
  "voice.grok.ready": "La clé xAI est enregistrée. Grok détecte la langue parlée à partir de votre texte.",
  "voice.grok.missingKey":
    "Ajoutez une clé API xAI dans Paramètres → Connexions sur l’hôte pour utiliser la voix de Grok.",
  "voice.start": "Enregistrer un message vocal",
  "voice.startHint": "Maintenez pour parler, ou touchez pour enregistrer un message vocal (Ctrl+Maj+D)",
  "voice.send": "Envoyer le message vocal",
  "voice.sendHint": "Envoyer ce message vocal · Échap l’abandonne",
  "voice.noTranscript": "Message vocal (sans transcription)",
  "voice.uploadFailed": "Impossible d’envoyer l’enregistrement",
  "voice.play": "Lire",
  "voice.playMessage": "Lire l’enregistrement",
  "voice.pause": "Pause",
  "voice.position": "Position de lecture",
  "voice.unavailable": "Enregistrement indisponible",
} satisfies MessageTable;
