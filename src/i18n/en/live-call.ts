export const liveCall = {
  "liveCall.header": "",
  "liveCall.you": "You",
  "liveCall.toolImage": "{name} result",
  "liveCall.summary": "",
  "liveCall.open": "Open transcript",
  "liveCall.close": "Collapse transcript",
  "liveCall.callAgain": "",
  "liveCall.copy": "Copy transcript",
  "liveCall.copied": "Copied",
} as const;
