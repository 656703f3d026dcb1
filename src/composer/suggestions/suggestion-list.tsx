import { File, Users } from "lucide-react";
import { useEffect, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { BotAvatar } from "@/mascot";
import { classNames } from "@/ui/class-names";
import type { Suggestion } from "./suggestion";

export interface SuggestionListProps {
  readonly id: string;
  /** Never empty. */
  readonly suggestions: readonly Suggestion[];
  readonly chosen: number;
  readonly onChoose: (index: number) => void;
  readonly onPick: (suggestion: Suggestion) => void;
}

/** The autocomplete list above the input. Focus stays in the text field. */
export function SuggestionList({ id, suggestions, chosen, onChoose, onPick }: SuggestionListProps) {
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    list.current?.children[chosen]?.scrollIntoView({ block: "nearest" });
  }, [chosen]);
  const isCommands = suggestions[0]?.kind === "command";
  return (
    // The last limit is the space above the message box, which is small if that has many lines in a low window.
    <div className="absolute inset-x-0 bottom-full z-10 mb-2 flex max-h-[min(20rem,45dvh,100dvh-100%-2rem)] flex-col rounded-lg bg-card p-1 shadow-md">
      {isCommands && (
        <h3 className="px-2 pt-1.5 pb-1 font-medium text-ink-secondary text-xs">
          {translate("composer.commands.title")}
        </h3>
      )}
      <div
        ref={list}
        id={id}
        role="listbox"
        aria-label={translate(isCommands ? "composer.commands.aria" : "composer.mention.aria")}
        className="min-h-0 overflow-y-auto overscroll-contain"
      >
        {suggestions.map((suggestion, index) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the text field keeps focus and handles the keys
          <div
            key={keyOf(suggestion)}
            id={optionId(id, index)}
            role="option"
            tabIndex={-1}
            aria-selected={index === chosen}
            data-mention-index={index}
            onPointerMove={() => onChoose(index)}
            onPointerDown={(event) => event.preventDefault()}
            onClick={() => onPick(suggestion)}
            className={classNames(
              "flex cursor-default items-center gap-2.25 rounded-sm px-2",
              isCommands ? "min-h-control phone:min-h-11" : "min-h-11",
              index === chosen && "bg-raised",
            )}
          >
            <Row suggestion={suggestion} />
          </div>
        ))}
      </div>
    </div>
  );
}

export function optionId(listId: string, index: number): string {
  return `${listId}-${index}`;
}

function Row({ suggestion }: { readonly suggestion: Suggestion }) {
  switch (suggestion.kind) {
    case "command": {
      const { id, icon: Icon, description } = suggestion.command;
      return (
        <>
          <Icon className="text-ink-secondary" />
          <span className="fact w-19 flex-none">/{id}</span>
          <span className="min-w-0 truncate text-ink-secondary">{description}</span>
        </>
      );
    }
    case "bot": {
      const { bot } = suggestion;
      return (
        <>
          <BotAvatar bot={bot} size={24} state={bot.mascotExpression ?? "happy"} label="" />
          <SuggestionText name={bot.name} detail={bot.title.trim() || translate("composer.mention.agent")} />
        </>
      );
    }
    case "everyone": {
      const { name, reached } = suggestion;
      const detail = `${translate("composer.mention.channel")} · reaches ${reached} ${reached === 1 ? "bot" : "bots"}`;
      return (
        <>
          <span className="grid size-6 flex-none place-items-center text-ink-secondary">
            <Users />
          </span>
          <SuggestionText name={name} detail={detail} />
        </>
      );
    }
    case "file": {
      const { name, path } = suggestion;
      return (
        <>
          <span className="grid size-6 flex-none place-items-center text-ink-secondary">
            <File />
          </span>
          <SuggestionText name={name} hint={path} detail={parentFolder(path) || translate("composer.mention.file")} />
        </>
      );
    }
  }
}

/** A path without its last segment. */
function parentFolder(path: string): string {
  return path.replace(/[\\/][^\\/]*$/, "");
}

interface SuggestionTextProps {
  readonly name: string;
  readonly detail: string;
  /** The tooltip. */
  readonly hint?: string;
}

function SuggestionText({ name, detail, hint }: SuggestionTextProps) {
  return (
    <span title={hint} className="min-w-0 flex-1">
      <span className="block truncate">{name}</span>
      <span className="block truncate text-ink-secondary text-sm">{detail}</span>
    </span>
  );
}

function keyOf(suggestion: Suggestion): string {
  if (suggestion.kind === "bot") return suggestion.bot.id;
  return `${suggestion.kind}:${suggestion.kind === "file" ? suggestion.path : suggestion.name}`;
}
