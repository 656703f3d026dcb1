import type { DesignBridge } from "@shared/bridge/design";
import { Suspense, useLayoutEffect, useSyncExternalStore } from "react";
import { lazy } from "@/lib/language/use-language";
import { Button } from "@/ui";
import { fitPage } from "../actions/viewport";
import { AgentPanel } from "../agent/agent-panel";
import { AgentChatContext } from "../agent/chat/agent-chat";
import { useOpenAgentChat } from "../agent/chat/use-open-chat";
import { ReviewBar } from "../agent/review/review-bar";
import { DesignCanvas } from "../canvas/design-canvas";
import { CentredContent, DesignFrame, TitledMessage } from "../chrome/design-layout";
import { useDesignFonts } from "../fonts/use-design-fonts";
import { currentPage, subscribeToSession } from "../model/session";
import { LeftPanel } from "../panels/left/left-panel";
import { PropertiesPanel } from "../panels/properties/properties-panel";
import { PresentMode } from "../present/present-mode";
import { DesignSessionContext, useDesignDocument, useDesignSession, useEditorState } from "../session-context";
import { useAutoVersions } from "../versions/use-auto-versions";
import { VersionHistoryPanel } from "../versions/version-history-panel";
import { DesignActionsMenu } from "./actions-menu";
import { EditorHeader } from "./editor-header";
import { MessageBanner } from "./message-banner";
import { useEditorShortcuts } from "./use-editor-shortcuts";
import { useOpenSession } from "./use-open-session";

interface DesignEditorProps {
  readonly bridge: DesignBridge;
  readonly folder: string;
  readonly onClose: () => void;
}

/** The editor of one design folder. Use the folder as its key. */
export function DesignEditorView({ bridge, folder, onClose }: DesignEditorProps) {
  const session = useOpenSession(bridge, folder);
  return (
    <DesignSessionContext value={session}>
      <DesignFrame header={<EditorHeader onClose={onClose} />}>
        <EditorBody onClose={onClose} />
      </DesignFrame>
    </DesignSessionContext>
  );
}

function EditorBody({ onClose }: Pick<DesignEditorProps, "onClose">) {
  const { document } = useDesignSession();
  const isLoaded = useDesignDocument(({ snapshot }) => snapshot !== null);
  const error = useDesignDocument((state) => state.error);
  if (isLoaded) return <Workspace onClose={onClose} />;
  if (!error) return <div className="flex-1 bg-inset" />;
  return (
    <CentredContent>
      <TitledMessage title="This design can't be opened" detail={error} />
      <div className="flex gap-2">
        <Button size="large" variant="accent" onClick={document.reload}>
          Try again
        </Button>
        <Button size="large" onClick={onClose}>
          Choose another folder
        </Button>
      </div>
    </CentredContent>
  );
}

function Workspace({ onClose }: Pick<DesignEditorProps, "onClose">) {
  useEditorShortcuts();
  useFittedPage();
  useDesignFonts();
  const chat = useOpenAgentChat();
  const runningTurn = useSyncExternalStore(chat.agent.subscribe, () => chat.agent.get().run?.request ?? null);
  const versionRevision = useAutoVersions(chat, runningTurn);
  const isHistoryOpen = useEditorState((state) => state.historyOpen);
  const isInspirationOpen = useEditorState((state) => state.inspirationOpen);
  return (
    <AgentChatContext value={chat}>
      <div className="relative flex min-h-0 flex-1">
        <div className="contents" inert={isInspirationOpen}>
          <LeftPanel onSwitchDesign={onClose} />
          <div className="relative min-w-0 flex-1 overflow-clip bg-inset">
            <DesignCanvas />
            {isHistoryOpen ? (
              <VersionHistoryPanel revision={versionRevision} />
            ) : (
              <>
                <ReviewBar />
                {chat.bridge.prompt && <AgentPanel />}
              </>
            )}
            <MessageBanner />
          </div>
          {!isHistoryOpen && <PropertiesPanel />}
        </div>
        {isInspirationOpen && (
          <Suspense>
            <InspirationPanel />
          </Suspense>
        )}
        <DesignActionsMenu />
        <PresentMode />
        <LoadedDialogs />
      </div>
    </AgentChatContext>
  );
}

const InspirationPanel = lazy(() => import("../inspiration/inspiration-panel"));
const CopyAsCodeDialog = lazy(() => import("../export/panels/copy-code-dialog"));
const ImportWebsiteDialog = lazy(() => import("../dialogs/import-website-dialog"));
const GenerateImageDialog = lazy(() => import("../dialogs/generate-image-dialog"));

/** The dialogs whose code is loaded on first use. */
function LoadedDialogs() {
  const codeBoard = useEditorState((state) => state.codeBoard);
  const isImportOpen = useEditorState((state) => state.importOpen);
  const imageTarget = useEditorState((state) => state.imageTarget);
  return (
    <Suspense>
      {codeBoard && <CopyAsCodeDialog boardId={codeBoard} />}
      {isImportOpen && <ImportWebsiteDialog />}
      {imageTarget && <GenerateImageDialog target={imageTarget} />}
    </Suspense>
  );
}

/**
 * Fits the view to each page when it becomes current. This happens synchronously, so that an action can set a different
 * view afterwards.
 */
function useFittedPage(): void {
  const session = useDesignSession();
  useLayoutEffect(() => {
    let fittedId: string | undefined;
    function fitNewPage() {
      const id = currentPage(session)?.id;
      if (id !== fittedId) fitPage(session);
      fittedId = id;
    }
    fitNewPage();
    return subscribeToSession(session, fitNewPage);
  }, [session]);
}
