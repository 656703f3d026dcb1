export const notification = {
  "notification.finished": "{name} finished",
  "notification.question": "{name} has a question",
  "notification.failed": "{name} hit an error",
  "notification.stopped": "{name} was stopped",
  "notification.steered": "{name} was steered from another device",
} as const;
