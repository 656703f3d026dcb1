import { reasonOf } from "@shared/errors/reason";
import { RefreshCw } from "lucide-react";
import { useEffect, useState } from "react";
import { readThread, type ThreadMessage } from "../state/platform";
import { usePageState } from "../state/store";
import { Banner, Button, IconButton } from "../ui/controls";
import { Header } from "../ui/layout";
import { AgentMessage, UserMessage } from "../ui/message";
import { Transcript } from "../ui/transcript";

interface Loaded {
  readonly messages?: readonly ThreadMessage[];
  readonly error?: string;
}

/** Shows a bot's thread, read-only. */
export function ThreadScreen({ project, session }: { readonly project: string; readonly session: string }) {
  const { route, bots } = usePageState();
  const [reloads, setReloads] = useState(0);
  const reload = () => setReloads(reloads + 1);
  const [{ messages, error }, setLoaded] = useState<Loaded>({});
  // biome-ignore lint/correctness/useExhaustiveDependencies: opening the same link again, or Reload, reads the thread anew
  useEffect(() => {
    const replaced = new AbortController();
    const show = (loaded: Loaded) => replaced.signal.aborted || setLoaded(({ messages }) => ({ messages, ...loaded }));
    readThread(project, session).then(
      (read) => show({ messages: read }),
      (failure) => show({ error: reasonOf(failure) }),
    );
    return () => replaced.abort();
  }, [project, session, route, reloads]);
  return (
    <>
      <Header
        title={bots.find(({ id }) => id === project)?.name ?? "Thread"}
        detail="You can read this thread here. Reply to it in Orvane, or start a new chat in a project."
      >
        <IconButton label="Reload" onClick={reload}>
          <RefreshCw />
        </IconButton>
      </Header>
      {error && (
        <Banner tone="danger" action={<Button onClick={reload}>Try again</Button>}>
          Couldn't read this thread. {error}
        </Banner>
      )}
      <Transcript>
        {!messages && !error && <p className="shimmering w-fit">Reading the thread…</p>}
        {messages?.length === 0 && <p className="text-ink-secondary">This thread has no messages yet.</p>}
        {messages?.map(({ id, role, text }) =>
          role === "user" ? <UserMessage key={id} text={text} /> : <AgentMessage key={id} text={text} />,
        )}
      </Transcript>
    </>
  );
}
