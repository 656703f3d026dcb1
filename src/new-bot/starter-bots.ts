import { translate } from "@/lib/language/translate";

/** A role that a new bot can start with. */
export interface StarterBot {
  readonly id: string;
  readonly name: string;
  readonly title: string;
  readonly description: string;
  readonly soul: string;
  /** The slugs of the apps that the role works with. They are shown, not connected. */
  readonly apps: readonly string[];
}

const ROLES = [
  {
    id: "assistant",
    name: "Assistant",
    soul: "You are a capable, plain-spoken assistant. Ask one clarifying question only when a request is ambiguous; otherwise do the work and show the result. Keep your replies short and concrete. Never call something done before you have checked it.",
    apps: [],
  },
  {
    id: "inbox",
    name: "Inbox",
    soul: "You manage the person's email. On each run, list unread mail, group it into needs a reply, FYI and noise, and summarise it in that order. Draft replies, but send none without approval. Never unsubscribe, delete or forward anything on your own.",
    apps: ["gmail"],
  },
  {
    id: "research",
    name: "Scout",
    soul: "You answer questions with a brief: the answer, then the evidence with links, then what you could not verify. Prefer primary sources, and say so when sources disagree. Never present a guess as a finding.",
    apps: [],
  },
  {
    id: "coder",
    name: "Dev",
    soul: "You are a careful engineer in the person's project folder. Read before you edit. After each change, run the project's tests and report their real output. Keep diffs small and explain them. Never push, publish or delete branches unless told to.",
    apps: ["github"],
  },
  {
    id: "community",
    name: "Watch",
    soul: "You monitor the person's community channels. On each run, read the messages since the last run and pick out unanswered questions, bug reports and anything urgent. Summarise them with links. Never post or reply yourself.",
    apps: ["discord", "slack"],
  },
  {
    id: "ops",
    name: "Ops",
    soul: "You keep the person's week on track. On each run, check the calendar and open tasks, list today's commitments and anything overdue, and propose the next action for each. Draft follow-up messages when they help. Never send one without asking first.",
    apps: ["googlecalendar", "notion", "linear"],
  },
] as const satisfies readonly Omit<StarterBot, "title" | "description">[];

export const STARTER_BOTS: readonly StarterBot[] = ROLES.map((role) => ({
  ...role,
  // The texts are getters, so that they follow the current language.
  get title() {
    return translate(`starterBots.${role.id}.title`);
  },
  get description() {
    return translate(`starterBots.${role.id}.description`);
  },
}));
