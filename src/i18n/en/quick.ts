export const quick = {
  "quick.title": "",
  "quick.placeholder": "",
  "quick.none": "",
  "quick.empty": "",
  "quick.you": "",
  "quick.hint": "·",
} as const;
