import type { MessageTable } from "../en";

export const connectRequest = {
  "connectRequest.yourBot": "Dein Bot",
  "connectRequest.needs": "{name} braucht dafür {app}",
  "connectRequest.signIn":
    "Melde dich auf {host} an. Orvane sieht dein Passwort nie, und du kannst die Verbindung jederzeit unter „Verbundene Apps“ trennen.",
  "connectRequest.appPage": "der Seite von {app}",
  "connectRequest.connect": "{app} verbinden",
  "connectRequest.openAgain": "{app} erneut öffnen",
  "connectRequest.ready": "Bereit zum Senden",
  "connectRequest.done": "Fertig — sag ihm, er soll weitermachen",
} satisfies MessageTable;
