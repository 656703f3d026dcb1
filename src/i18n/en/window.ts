export const window = {
  "window.minimize": "Minimize",
  "window.maximize": "Maximize",
  "window.restore": "Restore",
  "window.close": "Close",
  "window.mode.orvane": "Your bots, threads and group chats",
  "window.mode.code": "Coding agents on this computer",
  "window.mode.design": "Artboards your agents can edit",
  "window.mode.switch": "Switch between {names}",
  "window.mode.codeWaits": "A chat in Code waits for you",
  "window.mode.codeNews": "A chat in Code has news for you",
} as const;
