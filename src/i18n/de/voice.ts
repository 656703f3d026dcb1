import type { MessageTable } from "../en";

export const voice = {
  "voice.grok.label": "Grok (xAI)",
  "voice.grok.host": "Host · Grok",
  "voice.grok.sharedKey": "Grok verwendet den vorhandenen xAI-Schlüssel des Workspace.",
  "voice.grok.ready": "Der xAI-Schlüssel ist gespeichert. Grok erkennt die gesprochene Sprache an deinem Text.",
  "voice.grok.missingKey":
    "Füge auf dem Host unter Einstellungen → Verbindungen einen xAI-API-Schlüssel hinzu, um die Stimme von Grok zu verwenden.",
  "voice.start": "Sprachnachricht aufnehmen",
  "voice.startHint": "Gedrückt halten zum Sprechen oder tippen, um eine Sprachnachricht aufzunehmen (Strg+Umschalt+D)",
  "voice.send": "Sprachnachricht senden",
  "voice.sendHint": "Diese Sprachnachricht senden · Esc verwirft sie",
  "voice.noTranscript": "Sprachnachricht (ohne Transkript)",
  "voice.uploadFailed": "Die Aufnahme konnte nicht hochgeladen werden",
  "voice.play": "Abspielen",
  "voice.playMessage": "Aufnahme abspielen",
  "voice.pause": "Pause",
  "voice.position": "Wiedergabeposition",
  "voice.unavailable": "Aufnahme nicht verfügbar",
} satisfies MessageTable;
