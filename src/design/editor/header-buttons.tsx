import { Minus, Plus, Redo2, Undo2 } from "lucide-react";
import { useSyncExternalStore } from "react";
import { Button, Tooltip } from "@/ui";
import { fitPage, zoomIn, zoomOut } from "../actions/viewport";
import { ToolbarButton, ToolbarSeparator } from "../chrome/header-bar";
import { KEY_LABELS, MOD_LABEL } from "../chrome/keyboard";
import { useDesignDocument, useDesignSession } from "../session-context";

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
          className="w-13 tabular-nums"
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
