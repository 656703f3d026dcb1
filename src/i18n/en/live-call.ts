export const liveCall = {
  "liveCall.header": "Live call with {name} · {minutes} min",
  "liveCall.you": "You",
  "liveCall.toolImage": "{name} result",
  "liveCall.summary": "{lines} lines",
  "liveCall.open": "Open transcript",
  "liveCall.close": "Collapse transcript",
  "liveCall.callAgain": "Call again",
  "liveCall.copy": "Copy transcript",
  "liveCall.copied": "Copied",
} as const;
