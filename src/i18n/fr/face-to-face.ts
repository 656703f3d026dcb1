import type { MessageTable } from "../en";

export const faceToFace = {
  "faceToFace.withName": "Parler en direct avec {name}",
  "faceToFace.button": "En direct",
  "faceToFace.holdToTalk": "Maintenir pour parler",
  "faceToFace.interrupt": "Touchez pour l’interrompre",
  "faceToFace.fallback":
    "Le lecteur de Sonvik n’est pas encore autorisé dans cette application : cet appel se déroule sans les outils de Sonvik.",
  "faceToFace.muteFailed": "Impossible de changer l’état du micro. Réessayez.",
  "faceToFace.talkFailed": "La touche pour parler n’a pas fonctionné. Réessayez.",
  "faceToFace.connecting": "Connexion…",
  "faceToFace.notConnected": "Non connecté",
  "faceToFace.speaking": "Parle",
  "faceToFace.listening": "Écoute",
  "faceToFace.youreTalking": "Vous parlez",
  "faceToFace.muted": "Micro coupé",
  "faceToFace.saving": "Enregistrement de l’appel…",
  "faceToFace.end": "Terminer",
  "faceToFace.endHint": "Terminer l’appel (Échap)",
  "faceToFace.endCall": "Terminer l’appel",
  "faceToFace.mute": "Couper le micro",
  "faceToFace.unmute": "Rétablir le micro",
  "faceToFace.micBlocked":
    "Orvane ne peut pas utiliser votre microphone. Autorisez-le dans les réglages de confidentialité de votre ordinateur, puis réessayez.",
  "faceToFace.micBlockedPhone":
    "Orvane ne peut pas utiliser votre microphone. Activez-le sur votre téléphone dans Paramètres → Applications → Orvane → Autorisations, puis réessayez.",
  "faceToFace.tip": "Touchez pour lancer un appel vocal. Quand vous raccrochez, l’appel est ajouté à ce fil.",
  "faceToFace.minimize": "Réduire l’appel",
  "faceToFace.bar": "En direct · {time} · {name} — touchez pour revenir",
  "faceToFace.stop": "Arrêter",
  "faceToFace.tapToMute": "Touchez pour couper le micro",
  "faceToFace.onlyOnce": "Seulement la première fois. Ensuite, En direct se lance d’un simple toucher.",
  "faceToFace.retryTitle": "Impossible de joindre Orvane",
  "faceToFace.retryBody":
    "Votre clé Sonvik est en sécurité — Orvane n’a simplement pas répondu. Vérifiez votre connexion et réessayez.",
  "faceToFace.retry": "Réessayer",
  "faceToFace.connectTitle": "Parler en direct avec {name}",
  "faceToFace.connectBody":
    "La voix en direct passe par Sonvik. Connectez une clé Sonvik une fois pour ce bot, puis appelez depuis n’importe quel fil. Quand vous raccrochez, la transcription de l’appel est ajoutée au fil.",
} satisfies MessageTable;
