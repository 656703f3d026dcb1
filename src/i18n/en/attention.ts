export const attention = {
  "attention.title": "Active Threads",
  "attention.empty": "No active threads",
  "attention.item": "{title} · {name} · {status}",
  "attention.pin": "Pin",
  "attention.unpin": "Unpin",
} as const;
