import { ArrowUp, Hash } from "lucide-react";
import type { ReactNode } from "react";
import type { MascotState } from "@/mascot/states";
import { classNames } from "@/ui/class-names";
import { Caret, MockWindow, SceneFrame, SceneMascot, ThinkingDots, UserBubble } from "../scene-elements";
import { type ReelSceneProps, type TimelinePosition, useTimeline, useTypedText } from "../timeline";

const TIMELINE = {
  length: 6000,
  beats: [
    { at: 0, name: "room", cue: "listening" },
    { at: 600, name: "typing" },
    { at: 1150, name: "menu", cue: "curious" },
    { at: 1900, name: "picked" },
    { at: 2100, name: "rest" },
    { at: 3000, name: "sent" },
    { at: 3300, name: "thinking", cue: "working" },
    { at: 4200, name: "reply", cue: "proud" },
  ],
} as const;

type Position = TimelinePosition<(typeof TIMELINE)["beats"][number]["name"]>;

const MENTIONED = { name: "Researcher", title: "Finds and checks facts", color: "blue" } as const;
const WRITER = { name: "Writer", title: "Drafts and edits", color: "orange" } as const;
const MEMBERS = [{ name: "Nibb", title: "Chief of staff", color: "green" }, MENTIONED, WRITER] as const;

const MENTION = "@Res";
const REQUEST = " pull last week's numbers";
const REPLY = "Found them. Revenue up 12% week over week, churn flat. Full table in the folder.";

/** The user mentions one of three bots in a room, and only that bot answers. */
export function ChannelsScene(props: ReelSceneProps) {
  const position = useTimeline(TIMELINE, props);
  const { still, isAt, hasReached } = position;
  const reply = useTypedText(REPLY, isAt("reply"), still, 3, 45);
  const isComplete = reply.length === REPLY.length;
  const isAnswering = hasReached("thinking") && !isComplete;

  function mascotState(): MascotState {
    if (hasReached("reply")) return "proud";
    return hasReached("thinking") ? "listening" : "idle";
  }
  function researcherState(): MascotState {
    if (!hasReached("reply")) return "working";
    return isComplete ? "happy" : "writing";
  }

  return (
    <SceneFrame label={props.label} still={still} minWidth={480}>
      <div className="flex h-full flex-col gap-2 px-5 pt-4 pb-2.5">
        <MockWindow className="flex min-h-0 flex-1 flex-col">
          <RoomHeader isAnswering={isAnswering} still={still} />
          <div className="flex flex-1 flex-col gap-3 p-3">
            {hasReached("sent") && (
              <div className="ml-auto">
                <UserBubble>
                  <MentionChip />
                  {REQUEST}
                </UserBubble>
              </div>
            )}
            {hasReached("thinking") && (
              <div className="reel-rise flex items-start gap-2">
                <SceneMascot color={MENTIONED.color} state={researcherState()} size={26} still={still} />
                <div className="grid gap-1">
                  <span className="font-medium text-ink-secondary text-xs">{MENTIONED.name}</span>
                  {hasReached("reply") ? (
                    <p className="max-w-80 rounded-xl bg-raised px-3 py-2">
                      {reply}
                      {!isComplete && <Caret />}
                    </p>
                  ) : (
                    <ThinkingDots />
                  )}
                </div>
              </div>
            )}
          </div>
          <Composer {...position} />
        </MockWindow>
        <SceneMascot state={mascotState()} size={28} still={still} />
      </div>
    </SceneFrame>
  );
}

function RoomHeader({ isAnswering, still }: { readonly isAnswering: boolean; readonly still: boolean }) {
  return (
    <div className="flex h-10 flex-none items-center gap-1.5 border-b px-3 font-medium">
      <Hash className="size-4 text-ink-secondary" />
      Work
      <span className="ml-auto flex -space-x-1.5">
        {MEMBERS.map(({ name, color }) => {
          const isActive = isAnswering && name === MENTIONED.name;
          return (
            <span
              key={name}
              className={classNames(
                "relative rounded-full transition-opacity duration-300",
                isActive && "z-1 ring-2 ring-accent",
                isAnswering && !isActive && "opacity-45",
              )}
            >
              <SceneMascot color={color} state={isActive ? "working" : "happy"} size={24} still={still || !isActive} />
              {isActive && (
                <span className="absolute -right-0.5 -bottom-0.5 size-2 rounded-full bg-accent ring-2 ring-card" />
              )}
            </span>
          );
        })}
      </span>
    </div>
  );
}

function Composer({ still, isAt, hasReached }: Position) {
  const mention = useTypedText(MENTION, isAt("typing") || isAt("menu"), still, 1, 110);
  const request = useTypedText(REQUEST, hasReached("rest") && !hasReached("sent"), still, 2, 40);
  const isWriting = hasReached("typing") && !hasReached("sent");
  const isPicked = hasReached("picked") && !hasReached("sent");

  function content(): ReactNode {
    if (hasReached("sent")) return <span className="text-ink-secondary">Message #Work</span>;
    if (!isPicked) return mention;
    return (
      <>
        <MentionChip />
        {request}
      </>
    );
  }

  return (
    <div className="relative m-3 mt-0 flex h-9 flex-none items-center rounded-lg border bg-card pr-1.5 pl-3 shadow-sm">
      {isAt("menu") && <MentionMenu />}
      <span className="mr-auto whitespace-pre">
        {content()}
        {isWriting && <Caret />}
      </span>
      <span
        className={classNames(
          "grid size-6 place-items-center rounded-sm transition-colors duration-300",
          isPicked ? "bg-accent text-accent-ink" : "bg-raised text-ink-secondary",
        )}
      >
        <ArrowUp className="size-4" />
      </span>
    </div>
  );
}

function MentionChip() {
  return <span className="rounded-xs bg-accent-tint px-1 font-medium text-accent-text">@{MENTIONED.name}</span>;
}

function MentionMenu() {
  return (
    <div className="reel-spot-in absolute bottom-full left-0 mb-1.5 w-64 rounded-lg bg-card p-1 text-sm shadow-md">
      {[MENTIONED, WRITER].map(({ name, title, color }) => (
        <div
          key={name}
          className={classNames("flex h-7 items-center gap-2 rounded-sm px-2", name === MENTIONED.name && "bg-raised")}
        >
          <SceneMascot color={color} state="happy" size={20} still />
          <span className="font-medium">{name}</span>
          <span className="truncate text-ink-secondary text-xs">{title}</span>
        </div>
      ))}
      <div className="flex h-7 items-center gap-2 px-2">
        <span className="grid size-5 place-items-center rounded-full bg-raised text-ink-secondary text-xs">@</span>
        everyone
      </div>
    </div>
  );
}
