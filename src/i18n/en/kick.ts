export const kick = {
  "kick.label": "Kick",
  "kick.hint": "Stuck? Stop this turn, reconnect to the bot's computer and reload the thread",
  "kick.working": "Kicking…",
  "kick.reconnected": "Reconnected",
  "kick.restarted": "Computer restarting",
  "kick.failed": "Kick failed",
} as const;
