export const computerAsk = {
  "computerAsk.folderTitle": "{name} wants to use",
  "computerAsk.title": "{name} wants to {what}",
  "computerAsk.what.files": "use your files",
  "computerAsk.what.command": 'run "{commands}"',
  "computerAsk.what.commands": "run commands",
  "computerAsk.what.screen": "use your screen, mouse and keyboard",
  "computerAsk.what.other": "use {capability}",
  "computerAsk.hint": "On this computer. Allow shares it with Orvane for this thread; you can press Stop at any time.",
  "computerAsk.allow": "Allow",
  "computerAsk.allowing": "Allowing…",
  "computerAsk.deny": "Deny",
} as const;
