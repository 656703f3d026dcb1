/** Asks another app's agent to export its agents in the format that `agent-archive.ts` reads. */
export const AGENT_EXPORT_PROMPT = `Export my agents for Orvane. Make one zip file named orvane-export.zip and give it to me to download.

At the top level of the zip, write orvane-import.json:

{
  "format": "orvane-agent-import",
  "version": 1,
  "source": "Grok Bot",
  "agents": [
    {
      "key": "a short id: letters, digits, - or _",
      "name": "the agent's name",
      "title": "its one-line role, or empty",
      "instructions": "its full instructions / system prompt, word for word",
      "avatar": "agents/<key>/avatar.png (or .jpg/.webp), or null",
      "skills": ["agents/<key>/skills/<skill-name>/SKILL.md"],
      "routines": [
        {
          "name": "...", "instruction": "what it does when it runs", "active": true,
          "schedule": { "cron": "minute hour day month weekday", "timezone": "IANA zone, e.g. America/New_York" }
        }
      ],
      "memories": ["one durable fact about me or my work per entry"],
      "files": "agents/<key>/files/ or null"
    }
  ]
}

Rules:
- Include every agent I have. Copy instructions exactly; do not summarize them.
- Each skill is a folder agents/<key>/skills/<skill-name>/SKILL.md, with a lowercase-dashed name and frontmatter (name, description) followed by the steps.
- Do not include chat history. Instead, put everything worth keeping from our past chats into "memories": who I am, my preferences, projects, people, decisions, recurring tasks.
- A one-time routine uses "schedule": { "once": "ISO date-time" } instead of cron.
- Put files the agent works with under agents/<key>/files/. Never include passwords, API keys or tokens anywhere.`;
