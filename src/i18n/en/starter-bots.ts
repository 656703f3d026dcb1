export const starterBots = {
  "starterBots.assistant.title": "General assistant",
  "starterBots.assistant.description": "Answers questions, drafts text, and takes on whatever you hand it.",
  "starterBots.inbox.title": "Email triage",
  "starterBots.inbox.description": "Reads your inbox, flags what needs you, and drafts replies for approval.",
  "starterBots.research.title": "Researcher",
  "starterBots.research.description": "Digs through the web and your files, and comes back with a sourced brief.",
  "starterBots.coder.title": "Coding partner",
  "starterBots.coder.description": "Works inside a project folder: reads, edits, runs tests, explains changes.",
  "starterBots.community.title": "Community monitor",
  "starterBots.community.description": "Watches Discord, Slack, or forums and reports what matters, on a schedule.",
  "starterBots.ops.title": "Operations",
  "starterBots.ops.description": "Keeps calendars, tasks, and follow-ups moving; nudges you before things slip.",
} as const;
