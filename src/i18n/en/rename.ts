export const rename = {
  "rename.aria": "Rename",
  "rename.named": "Rename {name}",
  "rename.agent": "Rename agent",
  "rename.doubleClick": "Double-click to rename",
  "rename.cancelHint": "Cancel (Esc) — keep the old name",
} as const;
