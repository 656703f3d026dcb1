import { createContext, use, useLayoutEffect, useRef } from "react";
import { classNames } from "@/ui/class-names";
import type { Step } from "../activity/timeline";
import { commandOutput, stepCommandLine } from "../activity/tool-payload";
import { portalWording } from "../activity/wording";
import { ChunkedList } from "../parts/chunked-list";
import { ScrollArea } from "../parts/placeholders";
import { TypedText } from "../parts/typed-text";
import { WindowFrame, type WindowPlacement } from "./window-frame";

const SHOWN_LINES = 24;
/** Only this many characters of an output are rendered, because a single line can be a megabyte long. */
const SHOWN_CHARACTERS = 20_000;

const UserName = createContext("");

interface PortalTerminalProps {
  readonly frame: WindowPlacement;
  /** The shell steps so far. */
  readonly steps: readonly Step[];
  readonly current: Step | undefined;
  readonly live: boolean;
  readonly user: string;
}

export function PortalTerminal({ frame, steps, current, live, user }: PortalTerminalProps) {
  const last = steps.at(-1);
  const isCurrent = last === current;
  const isTyping = live && isCurrent && last !== undefined && last.tool.ok === undefined;
  const scroller = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (last && !isTyping) scroller.current?.scrollTo({ top: scroller.current.scrollHeight });
  }, [last, isTyping]);

  return (
    <WindowFrame {...frame} title={`${user} — -zsh — 80×24`}>
      <ScrollArea ref={scroller} className="wrap-anywhere whitespace-pre-wrap bg-app px-3.5 py-2.5 font-mono">
        <p className="text-ink-secondary">Last login: {new Date().toDateString().slice(0, 10)} on ttys001</p>
        <UserName value={user}>
          <ChunkedList items={steps.slice(0, -1)} Row={CommandBlock} className="contain-content" />
          {last && <CommandBlock key={last.id} item={last} isTyping={isTyping} rises={isCurrent} />}
          {!isTyping && (
            <p>
              <Prompt />
              <span className="portal-blink inline-block h-4 w-2 bg-ink-secondary align-text-bottom" />
            </p>
          )}
        </UserName>
      </ScrollArea>
    </WindowFrame>
  );
}

export function terminalUserName(botName: string): string {
  return (
    botName
      .toLowerCase()
      .match(/[a-z0-9]+/g)
      ?.join("-") ?? "bot"
  );
}

interface CommandBlockProps {
  readonly item: Step;
  readonly isTyping?: boolean;
  readonly rises?: boolean;
}

function CommandBlock({ item: { tool }, isTyping = false, rises = false }: CommandBlockProps) {
  const output = tool.ok === undefined ? "" : lastLines(commandOutput(tool));
  return (
    <div>
      <Prompt />
      <TypedText text={portalWording(stepCommandLine(tool))} live={isTyping} />
      {output && (
        <p className={classNames(tool.ok ? "text-ink-secondary" : "text-(--portal-error)", rises && "portal-rise")}>
          {portalWording(output)}
        </p>
      )}
    </div>
  );
}

function Prompt() {
  return <span className="text-success">{use(UserName)}@orvane ~ % </span>;
}

function lastLines(output: string): string {
  return output.trimEnd().slice(-SHOWN_CHARACTERS).split(/\r?\n/).filter(Boolean).slice(-SHOWN_LINES).join("\n");
}
