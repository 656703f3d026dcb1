import type { Agent, TimelineEntry, Workspace } from "@shared/code/daemon-protocol";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { PictureInPicture2, SquareArrowOutUpRight } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { addEntries, NO_ROWS } from "../../client/timeline-rows";
import { draftsForPane, useUnsentAnswer } from "../state/drafts";
import { host } from "../state/host";
import { pageState, requireDaemon, runAction, updatePageState, usePageState } from "../state/store";
import { Banner, Button, IconButton, Select } from "../ui/controls";
import { EmptyState, Header } from "../ui/layout";
import { Transcript } from "../ui/transcript";
import { ChatDetails } from "./chat-details";
import { Composer } from "./composer";
import { PermissionCard } from "./permission-card";
import { TimelineRow } from "./timeline-row";

interface ChatScreenProps {
  readonly agent: Agent;
  readonly workspace: Workspace;
}

/** The screen of one chat. Give it the agent's id as its key, because it holds state per chat. */
export function ChatScreen({ agent, workspace }: ChatScreenProps) {
  const { engines, isPopOut, poppedOut } = usePageState();
  const { rows, error, reload } = useRows(agent.id);
  const transcript = useRef<HTMLDivElement>(null);
  const engine = engines.find(({ provider }) => provider === agent.provider);
  const model = engine?.models.find(({ id }) => id === agent.model);
  const [request] = agent.pendingPermissions;
  const isRunning = agent.status === "running";
  const isPoppedOut = poppedOut.includes(agent.id);
  useUnsentAnswer(agent.id, request?.id, !isPoppedOut);
  if (isPoppedOut) {
    return (
      <EmptyState title="This chat is in its own window" text="Dock it back or close that window to see it here." />
    );
  }
  return (
    <>
      <Header title={agent.title} detail={[workspace.name, engine?.label, model?.label].filter(Boolean).join(" · ")}>
        <ChatDetails agent={agent} workspace={workspace} />
        {isPopOut ? (
          <Button onClick={() => runAction(() => host.invoke("orvane:window:dockBackPane"), "dock back")}>
            <PictureInPicture2 /> Dock back
          </Button>
        ) : (
          <IconButton
            label="Open in a new window"
            onClick={() => runAction(() => popOut(agent), `pop out ${agent.id}`)}
          >
            <SquareArrowOutUpRight />
          </IconButton>
        )}
      </Header>
      {error && (
        <Banner tone="danger" action={<Button onClick={reload}>Try again</Button>}>
          Couldn't read this chat. {error}
        </Banner>
      )}
      {/*
       * The key remounts the log when its first rows appear, because screen readers announce only rows that are added
       * later.
       */}
      <Transcript key={String(rows.length > 0)} ref={transcript}>
        {rows.map((row) => (
          <TimelineRow key={row.seq} item={row.item} isLive={isRunning && row === rows.at(-1)} agentId={agent.id} />
        ))}
        {request && <PermissionCard key={request.id} agentId={agent.id} request={request} />}
      </Transcript>
      <Composer
        draftId={agent.id}
        onSend={async (text, id) => {
          await requireDaemon().sendAgentMessage(agent.id, text, { id });
          transcript.current?.scrollTo({ top: 0 }); // The end, because the transcript's direction is reversed.
          return agent.id;
        }}
        onStop={isRunning ? () => requireDaemon().cancelAgent(agent.id) : undefined}
      >
        <Select
          label="Mode"
          value={agent.currentModeId}
          options={engine?.modes ?? []}
          onChange={(modeId) => runAction(() => requireDaemon().setAgentMode(agent.id, modeId), `set mode ${agent.id}`)}
        />
      </Composer>
    </>
  );
}

async function popOut({ id, workspaceId }: Agent): Promise<void> {
  // Hide the chat here first, so that a double click does not open a second window.
  updatePageState({ poppedOut: [...pageState().poppedOut, id] });
  try {
    const route = `/h/${pageState().serverId}/workspace/${workspaceId}?open=${id}`;
    const isOpen = await host.invoke("orvane:window:popOutPane", {
      ...{ route, dockBack: { agentId: id } },
      drafts: draftsForPane(),
    });
    if (!isOpen) throw new Error("The window couldn't be opened. Try again.");
  } catch (error) {
    updatePageState({ poppedOut: pageState().poppedOut.filter((other) => other !== id) });
    throw error;
  }
}

/** Follows the chat's timeline. Loads missed entries after each reconnection. */
function useRows(agentId: string) {
  const { client } = usePageState();
  const [{ rows }, setRows] = useState(NO_ROWS);
  const [error, setError] = useState("");
  const [loads, setLoads] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: "Try again" loads again
  useEffect(() => {
    if (!client) return;
    setError("");
    const add = (entries: readonly TimelineEntry[]) => setRows((before) => addEntries(before, entries));
    // Buffer live entries until the history is loaded, because entries must be added in rising order.
    let early: TimelineEntry[] | undefined = [];
    const subscribed = client.subscribeAgentTimeline(agentId, (message) => {
      if (message.type !== "timeline") return;
      if (early) early.push(message);
      else add([message]);
    });
    const load = async () => {
      await subscribed;
      add([...(await client.fetchAgentTimeline(agentId)).entries, ...(early ?? [])]);
      early = undefined;
    };
    load().catch((failure) => setError(reasonOf(failure)));
    return () => void subscribed.then((unsubscribe) => unsubscribe(), ignored("there is nothing to unsubscribe from"));
  }, [client, agentId, loads]);
  return { rows, error: client && error, reload: () => setLoads(loads + 1) };
}
