export const runFooter = {
  "runFooter.worked": "Worked for {time}",
  "runFooter.stepOne": "1 step",
  "runFooter.stepMany": "{count} steps",
  "runFooter.replay": "Replay",
  "runFooter.replayHint": "Open the bot's computer and watch its work live",
  "runFooter.share": "Share",
  "runFooter.shareHint": "Save this run as a web page you can share",
} as const;
