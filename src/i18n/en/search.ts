export const search = {
  "search.messages": "Messages",
  "search.groups": "Groups",
  "search.none": "No messages match “{query}”.",
  "search.noneLoaded":
    "No messages match “{query}” in the threads loaded so far. Open an older thread to search it too.",
  "search.partial": "Only the threads loaded so far were searched. Open an older thread to search it too.",
  "search.failed": "couldn't search: {reason}",
  "search.otherVersion": "other version",
  "search.palette": "Command palette",
  "search.placeholder": "Search bots, channels, messages…",
  "search.empty": "Nothing to switch to yet",
  "search.nothing": "No bot, group or loaded message matches “{query}”",
} as const;
