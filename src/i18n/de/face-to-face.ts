import type { MessageTable } from "../en";

export const faceToFace = {
  "faceToFace.withName": "Live mit {name} sprechen",
  "faceToFace.button": "Live",
  "faceToFace.holdToTalk": "Zum Sprechen gedrückt halten",
  "faceToFace.interrupt": "Tippen, um ihn zu unterbrechen",
  "faceToFace.fallback":
    "Der Player von Sonvik ist in dieser App noch nicht erlaubt, deshalb läuft dieser Anruf ohne die Tools von Sonvik.",
  "faceToFace.muteFailed": "Das Mikrofon konnte nicht umgeschaltet werden. Versuche es noch einmal.",
  "faceToFace.talkFailed": "Die Sprechtaste hat nicht funktioniert. Versuche es noch einmal.",
  "faceToFace.connecting": "Verbindung wird hergestellt…",
  "faceToFace.notConnected": "Nicht verbunden",
  "faceToFace.speaking": "Spricht",
  "faceToFace.listening": "Hört zu",
  "faceToFace.youreTalking": "Du sprichst",
  "faceToFace.muted": "Stumm",
  "faceToFace.saving": "Anruf wird gespeichert…",
  "faceToFace.end": "Beenden",
  "faceToFace.endHint": "Anruf beenden (Esc)",
  "faceToFace.endCall": "Anruf beenden",
  "faceToFace.mute": "Stummschalten",
  "faceToFace.unmute": "Stummschaltung aufheben",
  "faceToFace.micBlocked":
    "Orvane kann dein Mikrofon nicht verwenden. Erlaube es in den Datenschutzeinstellungen deines Computers und versuche es erneut.",
  "faceToFace.micBlockedPhone":
    "Orvane kann dein Mikrofon nicht verwenden. Schalte es auf deinem Telefon unter Einstellungen → Apps → Orvane → Berechtigungen ein und versuche es erneut.",
  "faceToFace.tip":
    "Tippe, um einen Sprachanruf zu starten. Wenn du auflegst, landet der Anruf wieder in diesem Thread.",
  "faceToFace.minimize": "Anruf verkleinern",
  "faceToFace.bar": "Live · {time} · {name} — zum Zurückkehren tippen",
  "faceToFace.stop": "Stoppen",
  "faceToFace.tapToMute": "Zum Stummschalten tippen",
  "faceToFace.onlyOnce": "Nur beim ersten Mal. Danach startet Live mit einem Tippen.",
  "faceToFace.retryTitle": "Orvane war nicht erreichbar",
  "faceToFace.retryBody":
    "Dein Sonvik-Schlüssel ist sicher — Orvane hat nur nicht geantwortet. Prüfe deine Verbindung und versuche es erneut.",
  "faceToFace.retry": "Erneut versuchen",
  "faceToFace.connectTitle": "Sprich live mit {name}",
  "faceToFace.connectBody":
    "Live-Gespräche laufen über Sonvik. Verbinde für diesen Bot einmal einen Sonvik-Schlüssel und rufe dann aus jedem Thread an. Wenn du auflegst, landet das Transkript des Anrufs im Thread.",
} satisfies MessageTable;
