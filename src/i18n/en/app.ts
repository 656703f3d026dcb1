export const app = {
  "app.empty.noBots": "",
  "app.empty.connecting": "Connecting to Orvane…",
  "app.empty.connectingHint": "",
} as const;
