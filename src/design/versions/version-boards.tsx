import type { DesignContent } from "@shared/bridge/design";
import { fontUsage, wrapInDefaultFont } from "@shared/design/fonts/usage";
import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { CopyPlus, Minimize2 } from "lucide-react";
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { Button, IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ArtboardView } from "../canvas/boards/artboard-view";
import { BoardStyleSheets } from "../canvas/boards/board-styles";
import { BoardErrorNote } from "../canvas/boards/broken-board-note";
import { useSize } from "../chrome/use-size";
import { ensureFontLoaded } from "../fonts/font-loader";
import { fitToView, toScreenBox } from "../model/viewport";

interface VersionBoardsViewerProps {
  readonly boards: readonly DesignArtboard[];
  readonly content: DesignContent;
  readonly background: string | undefined;
  readonly onCopy: (board: DesignArtboard, tree: DesignNode) => void;
}

/** The space for the name above each board, in pixels. */
const LABEL_HEIGHT = 24;
const BOARDS_PER_FRAME = 2;

/** A read-only view of the boards on one page of a version. Use the version and the page as its key. */
export function VersionBoardsViewer({ boards, content, background, onCopy }: VersionBoardsViewerProps) {
  const ref = useRef<HTMLDivElement>(null);
  const size = useSize(ref);
  const [focusedId, setFocusedId] = useState<string>();
  const filledCount = useGrowingCount(boards.length);
  useVersionFonts(content);

  const focused = boards.find(({ id }) => id === focusedId);
  const shown = focused ? [focused] : boards;
  const view = size && fitToView(shown, size.width, size.height - LABEL_HEIGHT);
  const treeOf = ({ id }: DesignArtboard) => (Object.hasOwn(content.artboards, id) ? content.artboards[id] : null);
  const focusedTree = focused && treeOf(focused);
  const boardBox = (board: DesignArtboard) => {
    const { x, y, width, height } = toScreenBox(board, view ?? { x: 0, y: 0, zoom: 1 });
    return { left: x, top: y + LABEL_HEIGHT, width, height };
  };

  return (
    <div ref={ref} className="relative min-h-0 flex-1 overflow-clip bg-inset" style={{ background }}>
      {view && (
        <IsolatedBoards tokens={content.tokens}>
          {shown.map((board) => {
            const tree = treeOf(board);
            const { left, top } = boardBox(board);
            return (
              <div
                key={board.id}
                style={{
                  position: "absolute",
                  width: board.width,
                  height: board.height,
                  transformOrigin: "0 0",
                  transform: `translate(${left}px, ${top}px) scale(${view.zoom})`,
                  boxShadow: "0 1px 3px rgba(0, 0, 0, 0.35)",
                }}
              >
                <ArtboardView board={board} tree={boards.indexOf(board) < filledCount ? tree : null}>
                  {!tree && <BoardErrorNote error={content.errors[board.id]} zoom={view.zoom} />}
                </ArtboardView>
              </div>
            );
          })}
        </IsolatedBoards>
      )}
      {view &&
        shown.map((board) => {
          const tree = treeOf(board);
          return (
            <div key={board.id} className="group absolute" style={boardBox(board)}>
              <button
                type="button"
                aria-label={focused ? "Show all boards" : `Look closer at ${board.name}`}
                className={classNames(
                  "absolute inset-0 ring-accent/60 transition-shadow hover:ring-2",
                  focused ? "cursor-zoom-out" : "cursor-zoom-in",
                )}
                onClick={() => setFocusedId(focused ? undefined : board.id)}
              />
              <div className="absolute inset-x-0 bottom-full flex h-6 items-center text-sm">
                <span className="truncate rounded-sm bg-card px-1 text-ink-secondary">{board.name}</span>
                {tree && !focused && (
                  <IconButton
                    icon={<CopyPlus />}
                    label="Copy board into the design"
                    hint="Copy this board into your design, next to your boards"
                    className="absolute right-0 size-5! bg-card! opacity-0 focus-visible:opacity-100 group-hover:opacity-100"
                    onClick={() => onCopy(board, tree)}
                  />
                )}
              </div>
            </div>
          );
        })}
      {focused && (
        <div className="absolute inset-x-3 bottom-3 flex flex-wrap justify-center gap-2">
          {boards.length > 1 && (
            <Button icon={<Minimize2 />} className="bg-card! shadow-md" onClick={() => setFocusedId(undefined)}>
              All boards
            </Button>
          )}
          {focusedTree && (
            <Button
              icon={<CopyPlus />}
              title="Copy this board into your design, next to your boards"
              className="bg-card! shadow-md"
              onClick={() => onCopy(focused, focusedTree)}
            >
              Copy board into the design
            </Button>
          )}
        </div>
      )}
    </div>
  );
}

/**
 * Renders boards in a shadow tree, so that the open design's tokens do not apply to them, and searches for layers on
 * the canvas do not find theirs.
 */
function IsolatedBoards({ tokens, children }: { readonly tokens: string; readonly children: ReactNode }) {
  const host = useRef<HTMLDivElement>(null);
  const [root, setRoot] = useState<ShadowRoot | null>(null);
  useLayoutEffect(() => {
    const element = host.current;
    if (element) setRoot(element.shadowRoot ?? element.attachShadow({ mode: "open" }));
  }, []);
  return (
    <div ref={host} inert>
      {root &&
        createPortal(
          <>
            <BoardStyleSheets tokens={tokens} />
            {children}
          </>,
          root,
        )}
    </div>
  );
}

/**
 * Returns a number that increases to `target`, a few steps per frame, so that rendering hundreds of boards never blocks
 * the editor.
 */
function useGrowingCount(target: number): number {
  const [count, setCount] = useState(0);
  useEffect(() => {
    if (count >= target) return undefined;
    const frame = requestAnimationFrame(() => setCount(count + BOARDS_PER_FRAME));
    return () => cancelAnimationFrame(frame);
  }, [count, target]);
  return count;
}

function useVersionFonts({ artboards, tokens }: DesignContent): void {
  useEffect(() => {
    const trees = Object.values(artboards).filter((tree) => tree !== null);
    for (const use of fontUsage([wrapInDefaultFont(trees)], tokens)) ensureFontLoaded(use);
  }, [artboards, tokens]);
}
