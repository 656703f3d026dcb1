import type { MessageTable } from "../en";

export const attention = {
  "attention.title": "Hilos activos",
  "attention.empty": "No hay hilos activos",
  "attention.item": "{title} · {name} · {status}",
  "attention.pin": "Fijar",
  "attention.unpin": "Dejar de fijar",
} satisfies MessageTable;
