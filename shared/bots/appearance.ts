/** The colours that a bot's mascot can have, in picker order. */
export const MASCOT_COLOR_NAMES = [
  "green",
  "blue",
  "red",
  "orange",
  "purple",
  "cyan",
  "pink",
  "yellow",
  "teal",
  "coral",
] as const;

export const MASCOT_BODY_NAMES = [
  "cursor",
  "blob",
  "circle",
  "squircle",
  "capsule",
  "drop",
  "shield",
  "hexagon",
  "diamond",
  "star",
] as const;
