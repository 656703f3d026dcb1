export const browser = {
  "browser.notInstalled":
    "The built-in browser is not available on Orvane yet — your bot browses the web from its own cloud computer.",
  "browser.noEngine": "This server has no browser engine.",
} as const;
