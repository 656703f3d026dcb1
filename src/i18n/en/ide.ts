export const ide = {
  "ide.open": "Open in Orvane IDE",
  "ide.openBotHint": "Open this bot in Orvane IDE",
  "ide.openThreadHint": "Open this thread in Orvane IDE",
  "ide.notInstalled": "Orvane IDE isn't installed yet",
  "ide.notInstalledDetail": "Install Orvane IDE on this computer, then try again.",
  "ide.notInstalledOk": "OK",
  "ide.openFailed": "Couldn't open Orvane IDE. Try again in a moment.",
} as const;
