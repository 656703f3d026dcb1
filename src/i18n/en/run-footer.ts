export const runFooter = {
  "runFooter.worked": "",
  "runFooter.stepOne": "",
  "runFooter.stepMany": "",
  "runFooter.replay": "",
  "runFooter.replayHint": "",
  "runFooter.share": "",
  "runFooter.shareHint": "",
} as const;
