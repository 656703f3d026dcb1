export const skills = {
  "skills.learned.hintOn": "Save a bot's verification run as a skill from the Verify card, or import one below.",
  "skills.learned.hintOff": "Skill authoring is off, but skills you already enabled stay under your control here.",
} as const;
