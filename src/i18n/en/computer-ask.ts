export const computerAsk = {
  "computerAsk.folderTitle": "",
  "computerAsk.title": "",
  "computerAsk.hint": "",
  "computerAsk.allow": "",
  "computerAsk.allowing": "",
  "computerAsk.deny": "",
} as const;
