import { CHAT_BUSY } from "@shared/code/daemon-protocol";
import { FolderOpen, X } from "lucide-react";
import { useEffect } from "react";
import { ChatScreen } from "../chat/chat-screen";
import { NewChatScreen } from "../chat/new-chat-screen";
import { Sidebar } from "../sidebar/sidebar";
import { chooseProject } from "../state/connection";
import { host } from "../state/host";
import { routePath } from "../state/route";
import { dismissFailure, runAction, usePageState } from "../state/store";
import { Banner, Button, IconButton } from "../ui/controls";
import { EmptyState } from "../ui/layout";
import { ScreenBoundary } from "../ui/screen-boundary";
import { SettingsScreen } from "./settings-screen";
import { ThreadScreen } from "./thread-screen";

export function App() {
  const { failures, connectionError, overview, isPopOut, route } = usePageState();
  const waiting = overview?.agents.filter(({ pendingPermissions }) => pendingPermissions.length > 0).length ?? 0;
  // The message for `CHAT_BUSY` says "This chat", so show it only in the chat that it refers to.
  const shownFailures = failures.filter(
    ({ operation, reason }) =>
      reason !== CHAT_BUSY || (route.screen === "chat" && operation === `send ${route.agentId}`),
  );
  useEffect(() => {
    if (!isPopOut) host.invoke("havrel:window:setBadgeCount", waiting);
  }, [isPopOut, waiting]);
  return (
    <div className="flex h-full bg-app text-base text-ink">
      {!isPopOut && <Sidebar />}
      <main className="flex min-w-0 flex-1 flex-col">
        {connectionError && <Banner tone="warning">{connectionError} Reconnecting…</Banner>}
        {shownFailures.map(({ operation, reason }) => (
          <Banner
            key={operation}
            tone="danger"
            action={
              <IconButton label="Dismiss" onClick={() => dismissFailure(operation)}>
                <X />
              </IconButton>
            }
          >
            {reason}
          </Banner>
        ))}
        <ScreenBoundary key={routePath(route, "")}>
          <Screen />
        </ScreenBoundary>
      </main>
    </div>
  );
}

function Screen() {
  const { route, overview } = usePageState();
  if (route.screen === "settings") return <SettingsScreen />;
  if (route.screen === "thread") return <ThreadScreen key={route.session} {...route} />;
  if (!overview)
    return (
      <p role="status" className="shimmering m-auto">
        Starting Orvane Code…
      </p>
    );

  const { workspaces, agents } = overview;
  if (route.screen === "chat") {
    const agent = agents.find(({ id }) => id === route.agentId);
    const workspace = workspaces.find(({ id }) => id === agent?.workspaceId);
    if (agent && workspace) return <ChatScreen key={agent.id} agent={agent} workspace={workspace} />;
    // At "/", the page opens the last chat. If that belongs to another account, show the first project instead.
    if (location.pathname !== "/")
      return (
        <EmptyState title="This chat no longer exists" text="Its project was deleted, or it is on another computer." />
      );
  }
  const workspace =
    workspaces.find(({ id }) => route.screen === "project" && id === route.workspaceId) ?? workspaces[0];
  if (workspace) return <NewChatScreen key={workspace.id} workspace={workspace} />;
  return (
    <EmptyState
      title="Welcome to Orvane Code"
      text="Open a folder on this computer, and an agent will work in it with you."
    >
      <Button look="accent" onClick={() => runAction(chooseProject, "open folder")}>
        <FolderOpen /> Open a folder
      </Button>
    </EmptyState>
  );
}
