export const app = {
  "app.empty.noBots": "No bots yet. Make your first one to start chatting.",
  "app.empty.connecting": "Connecting to Orvane…",
  "app.empty.connectingHint": "This takes a moment on a slow connection. Check your internet if it stays here.",
  "app.updated": "Orvane was updated. Reload to continue. Your unsent messages are kept.",
  "app.reload": "Reload",
  "app.partMissing": "This part of Orvane could not be loaded. Check your connection, or reload the page.",
} as const;
