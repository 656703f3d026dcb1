export const orvaneClaude = {
  "orvaneClaude.signInOnWeb":
    "Claude subscription: sign in to Claude for this session on the web to use your Claude models here.",
} as const;
