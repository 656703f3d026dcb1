import { ChevronDown, Circle, type LucideIcon, MoveUpRight, PenTool, Slash, Star, Triangle } from "lucide-react";
import { useState } from "react";
import { IconButton, MenuItem, PopoverMenu, usePopover } from "@/ui";
import { setTool } from "../actions/editor";
import { ToolbarButton } from "../chrome/header-bar";
import { isShapeTool, SHAPE_NAMES, type ShapeTool } from "../model/vector/vector-nodes";
import { useDesignSession, useEditorState } from "../session-context";

const SHAPE_TOOLS: Readonly<Record<ShapeTool, { readonly icon: LucideIcon; readonly shortcut?: string }>> = {
  ellipse: { icon: Circle, shortcut: "O" },
  line: { icon: Slash, shortcut: "L" },
  arrow: { icon: MoveUpRight, shortcut: "Shift+L" },
  polygon: { icon: Triangle },
  star: { icon: Star },
};

/** The buttons for the last used shape, for the menu of all shapes, and for the pen. */
export function ShapeTools({ disabled }: { readonly disabled: boolean }) {
  const session = useDesignSession();
  const tool = useEditorState((state) => state.tool);
  const [lastShape, setLastShape] = useState<ShapeTool>("ellipse");
  if (isShapeTool(tool) && tool !== lastShape) setLastShape(tool);
  const menu = usePopover();
  const { icon: LastIcon, shortcut } = SHAPE_TOOLS[lastShape];
  return (
    <>
      <span className="flex">
        <ToolbarButton
          label={SHAPE_NAMES[lastShape]}
          shortcut={shortcut}
          icon={<LastIcon />}
          active={tool === lastShape}
          disabled={disabled}
          onClick={() => setTool(session, lastShape)}
        />
        <IconButton
          size="large"
          label="More shapes"
          icon={<ChevronDown className="size-3" />}
          className="max-w-6"
          disabled={disabled}
          {...menu.trigger}
        />
      </span>
      <PopoverMenu label="Shapes" width={200} {...menu.popover}>
        {Object.keys(SHAPE_TOOLS)
          .filter(isShapeTool)
          .map((shape) => {
            const { icon: Icon, shortcut: keys } = SHAPE_TOOLS[shape];
            return (
              <MenuItem
                key={shape}
                compact
                role="menuitemradio"
                icon={<Icon />}
                title={SHAPE_NAMES[shape]}
                trailing={<span className="text-ink-secondary text-xs">{keys}</span>}
                selected={shape === tool}
                onClick={() => {
                  menu.close();
                  setTool(session, shape);
                }}
              />
            );
          })}
      </PopoverMenu>
      <ToolbarButton
        label="Pen"
        shortcut="P"
        icon={<PenTool />}
        active={tool === "pen"}
        disabled={disabled}
        onClick={() => setTool(session, "pen")}
      />
    </>
  );
}
