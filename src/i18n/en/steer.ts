export const steer = {
  "steer.screen": "Show me the screen",
  "steer.status": "How's it going?",
  "steer.pause": "Pause after this step",
  "steer.screen.say": "Show me what's on the screen right now (take a screenshot), then carry on.",
  "steer.status.say": "Give me a one-line update on where you are, then keep going.",
  "steer.pause.say": "Finish the step you're on, then pause: tell me where you are and wait for me before going on.",
} as const;
