import { Frame, Globe, Hand, Image, Lightbulb, MousePointer2, Square, SquarePlus, Type } from "lucide-react";
import type { ReactNode } from "react";
import { addArtboard } from "../actions/boards";
import { setTool, toggleInspiration } from "../actions/editor";
import { ToolbarButton, ToolbarSeparator } from "../chrome/header-bar";
import type { DesignTool } from "../model/editor-store";
import { useDesignDocument, useDesignSession, useEditorState } from "../session-context";
import { ShapeTools } from "./shape-tools";

export function ToolButtons() {
  const session = useDesignSession();
  const disabled = useDesignDocument(({ snapshot }) => snapshot === null);
  return (
    <>
      <ToolButton tool="select" label="Move" shortcut="V" icon={<MousePointer2 />} />
      <ToolButton tool="hand" label="Hand" shortcut="H" icon={<Hand />} />
      <ToolbarSeparator />
      <ToolButton
        tool="frame"
        label="Frame (draw on the canvas for a new artboard)"
        shortcut="F"
        icon={<Frame />}
        disabled={disabled}
      />
      <ToolButton tool="rect" label="Rectangle" shortcut="R" icon={<Square />} disabled={disabled} />
      <ShapeTools disabled={disabled} />
      <ToolButton tool="text" label="Text" shortcut="T" icon={<Type />} disabled={disabled} />
      <ToolButton tool="image" label="Image" icon={<Image />} disabled={disabled} />
      <ToolbarSeparator />
      <ToolbarButton
        label="New artboard"
        icon={<SquarePlus />}
        disabled={disabled}
        onClick={() => addArtboard(session)}
      />
      {session.bridge.importWebsite && (
        <ToolbarButton
          label="Import a website"
          icon={<Globe />}
          disabled={disabled}
          onClick={() => session.editor.set({ importOpen: true })}
        />
      )}
      {session.bridge.inspirationSearch && <InspirationButton disabled={disabled} />}
    </>
  );
}

function InspirationButton({ disabled }: { readonly disabled: boolean }) {
  const session = useDesignSession();
  const isOpen = useEditorState(({ inspirationOpen }) => inspirationOpen);
  return (
    <>
      <ToolbarSeparator />
      <ToolbarButton
        label="Inspiration: real screens for the agent to build"
        shortcut="I"
        icon={<Lightbulb />}
        active={isOpen}
        disabled={disabled}
        onClick={() => toggleInspiration(session)}
      />
    </>
  );
}

interface ToolButtonProps {
  readonly tool: DesignTool;
  readonly label: string;
  readonly shortcut?: string;
  readonly icon: ReactNode;
  readonly disabled?: boolean;
}

function ToolButton({ tool, ...buttonProps }: ToolButtonProps) {
  const session = useDesignSession();
  const isActive = useEditorState((state) => state.tool === tool);
  return <ToolbarButton active={isActive} onClick={() => setTool(session, tool)} {...buttonProps} />;
}
