import type { MessageTable } from "../en";

export const window = {
  "window.minimize": "Minimieren",
  "window.maximize": "Maximieren",
  "window.restore": "Wiederherstellen",
  "window.close": "Schließen",
  "window.mode.orvane": "Deine Bots, Threads und Gruppenchats",
  "window.mode.code": "Programmier-Agenten auf diesem Computer",
  "window.mode.design": "Zeichenflächen, die deine Agenten bearbeiten können",
  "window.mode.switch": "Wechseln zwischen {names}",
  "window.mode.codeWaits": "Ein Chat in Code wartet auf dich",
  "window.mode.codeNews": "Ein Chat in Code hat Neuigkeiten für dich",
} satisfies MessageTable;
