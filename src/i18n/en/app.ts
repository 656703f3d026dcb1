export const app = {
  "app.empty.noBots": "No bots yet. Make your first one to start chatting.",
  "app.empty.connecting": "Connecting to Orvane…",
  "app.empty.connectingHint": "This takes a moment on a slow connection. Check your internet if it stays here.",
} as const;
