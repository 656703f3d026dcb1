import {
  Bookmark,
  BookOpen,
  Eraser,
  GraduationCap,
  ListChecks,
  type LucideIcon,
  Newspaper,
  Phone,
  Split,
  Undo2,
  WandSparkles,
} from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { TypedQuery } from "./mention-query";

export interface SlashCommand {
  readonly id: string;
  readonly icon: LucideIcon;
  readonly description: string;
  /** The text inserted into the input when the command is picked. */
  readonly text: string;
}

/** The commands that insert a request in plain words. */
const SLASH_ACTIONS: readonly SlashAction[] = [
  {
    id: "plan",
    icon: ListChecks,
    text: "Before you do anything, write a short plan for this and wait for my OK: ",
  },
  {
    id: "remember",
    icon: Bookmark,
    text: "Remember this from now on (save it to your memory): ",
  },
  {
    id: "forget",
    icon: Eraser,
    text: "Forget this: remove it from your memory and stop using it: ",
  },
  {
    id: "brief",
    icon: Newspaper,
    text: "Give me a short brief: what happened since we last talked, what's coming up, and what needs me.",
  },
  {
    id: "undo",
    icon: Undo2,
    text: "Undo what you just did and put things back the way they were.",
  },
  {
    id: "split",
    icon: Split,
    text: "Split this into independent parts, hand each part to the best of my other bots to do at the same time, then bring the results together for me: ",
  },
  {
    id: "teach",
    icon: GraduationCap,
    text: 'Watch what I do next on This PC, write down each step so you can repeat it, show me the steps to check, then save it as a skill and tell me "I learned how to …": ',
  },
  {
    id: "call",
    icon: Phone,
    text: "Call this place for me with your Inkbox phone, then tell me how it went. Who and what to ask: ",
  },
];

type SlashAction = Omit<SlashCommand, "description"> & {
  readonly id: "plan" | "remember" | "forget" | "brief" | "undo" | "split" | "teach" | "call";
};

/** Whether the thread's bots support `/learn` and `/setup`. */
export interface CommandAbilities {
  readonly canLearn: boolean;
  readonly canSetUp: boolean;
}

/** Finds the slash command being typed. Only a "/" at the very start of the message counts. */
export function slashQueryAt(text: string, caret: number): TypedQuery | null {
  const query = /^\/([a-z-]*)$/i.exec(text.slice(0, caret))?.[1];
  return query === undefined ? null : { start: 0, query };
}

export function slashCommands(query: string, { canLearn, canSetUp }: CommandAbilities): readonly SlashCommand[] {
  const learn = { id: "learn", icon: BookOpen, text: "/learn ", description: translate("composer.command.learnDesc") };
  const setup = {
    id: "setup",
    icon: WandSparkles,
    text: "/setup ",
    description: translate("composer.command.setupDesc"),
  };
  const actions = SLASH_ACTIONS.map((action) => ({
    ...action,
    description: translate(`composer.command.${action.id}Desc`),
  }));
  const typed = query.toLowerCase();
  return [...(canLearn ? [learn] : []), ...(canSetUp ? [setup] : []), ...actions].filter(
    ({ id, description }) => id.startsWith(typed) || description.toLowerCase().includes(typed),
  );
}
