import { History, Minus, Play, Plus, Redo2, Undo2, Workflow } from "lucide-react";
import { useSyncExternalStore } from "react";
import { Button, Tooltip } from "@/ui";
import { startPresenting } from "../actions/prototype";
import { fitPage, zoomIn, zoomOut } from "../actions/viewport";
import { ToolbarButton, ToolbarSeparator } from "../chrome/header-bar";
import { KEY_LABELS, MOD_LABEL } from "../chrome/keyboard";
import { currentPage } from "../model/session";
import { useDesignDocument, useDesignSession, useEditorState, useSessionValue } from "../session-context";

export function HistoryButtons() {
  const { undo, redo } = useDesignSession().document;
  const canUndo = useDesignDocument((state) => state.canUndo);
  const canRedo = useDesignDocument((state) => state.canRedo);
  return (
    <span className="contents max-[1150px]:hidden">
      <ToolbarButton label="Undo" shortcut={`${MOD_LABEL}Z`} icon={<Undo2 />} disabled={!canUndo} onClick={undo} />
      <ToolbarButton label="Redo" shortcut={KEY_LABELS.redo} icon={<Redo2 />} disabled={!canRedo} onClick={redo} />
      <ToolbarSeparator />
    </span>
  );
}

export function PrototypeButtons() {
  const session = useDesignSession();
  const linksShown = useEditorState((state) => state.linksShown);
  const boardCount = useSessionValue((current) => currentPage(current)?.artboards.length);
  return (
    <>
      <ToolbarButton
        label="Prototype view: arrows from linked layers to their boards"
        icon={<Workflow />}
        active={linksShown}
        disabled={boardCount === undefined}
        onClick={() => session.editor.set({ linksShown: !linksShown })}
      />
      <ToolbarButton
        label="Present: click through the page as a prototype"
        shortcut={KEY_LABELS.present}
        icon={<Play />}
        disabled={!boardCount}
        onClick={() => startPresenting(session)}
      />
    </>
  );
}

const FIT_HINT = "Fit everything (⇧1)";

export function ZoomButtons() {
  const session = useDesignSession();
  return (
    <>
      <ToolbarButton
        label="Zoom out"
        shortcut={`${MOD_LABEL}-`}
        icon={<Minus />}
        className="max-[1000px]:hidden"
        onClick={() => zoomOut(session)}
      />
      <Tooltip text={FIT_HINT}>
        <Button
          variant="plain"
          aria-description={FIT_HINT}
          className="w-13 tabular-nums max-[950px]:hidden"
          onClick={() => fitPage(session)}
        >
          <ZoomPercent />
        </Button>
      </Tooltip>
      <ToolbarButton
        label="Zoom in"
        shortcut={`${MOD_LABEL}+`}
        icon={<Plus />}
        className="max-[1000px]:hidden"
        onClick={() => zoomIn(session)}
      />
    </>
  );
}

function ZoomPercent() {
  const { viewport } = useDesignSession();
  return `${useSyncExternalStore(viewport.subscribe, () => Math.round(viewport.get().zoom * 100))}%`;
}

export function VersionHistoryButton() {
  const { bridge, editor } = useDesignSession();
  const isLoaded = useDesignDocument(({ snapshot }) => snapshot !== null);
  const isOpen = useEditorState((state) => state.historyOpen);
  if (!bridge.versions) return null;
  return (
    <ToolbarButton
      label="Version history"
      icon={<History />}
      active={isOpen}
      disabled={!isLoaded}
      onClick={() => editor.set({ historyOpen: !isOpen, inspirationOpen: false, editing: null })}
    />
  );
}
