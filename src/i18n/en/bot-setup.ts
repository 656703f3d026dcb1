export const botSetup = {
  "botSetup.ideas": "Setup ideas",
  "botSetup.optional": "Optional ways to customize this bot. You can start chatting now.",
  "botSetup.withBot": "Set up with the bot",
  "botSetup.help": "It asks a few questions and helps you set up.",
} as const;
