import type { MessageTable } from "../en";

export const phone = {
  "phone.back": "Zurück",
  "phone.close": "Schließen",
  "phone.offlineBanner": "Du bist offline. Neue Nachrichten erscheinen, sobald du wieder verbunden bist.",
  "phone.room.deleteRoomTitle": "{name} löschen?",
  "phone.room.deleteRoomBody":
    "Das löscht den Gruppenchat und jeden Thread darin, auf allen deinen Geräten. Die Bots bleiben — nur ihre Unterhaltungen in diesem Gruppenchat werden entfernt. Das lässt sich nicht rückgängig machen.",
} satisfies MessageTable;
