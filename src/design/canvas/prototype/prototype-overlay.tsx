import type { DesignLink, DesignPage } from "@shared/design/types";
import { Plus } from "lucide-react";
import { useLayoutEffect, useState } from "react";
import { type Box, boundsOfBoxes, boxesMeet, endOf, growBox, middleOf } from "../../model/geometry";
import { linkedLayers, startBoardOf } from "../../model/prototype/links";
import { boardTree, currentPage } from "../../model/session";
import { toScreenBox, toScreenPoint } from "../../model/viewport";
import { useDesignDocument, useEditorState, useSessionValue } from "../../session-context";
import { type Canvas, useCanvasState } from "../canvas-state";
import { findLayerElement, pageBoxOf } from "../measure";
import type { OverlayProps } from "../overlays/overlay-props";
import { ArrowHead, DraggedLink, LinkArrowLabel, LinkMark } from "./link-marks";

/** How far arrows and labels can extend beyond the boxes that they connect, in pixels. */
const MARK_OVERHANG_PX = 100;
const START_LABEL_RISE_PX = 34;

interface MeasuredLink {
  readonly key: string;
  readonly link: DesignLink;
  /** The box of the linked layer, in page coordinates. */
  readonly from: Box;
}

/** The prototype view: an arrow for each link of the page, and a handle to create new links. */
export function PrototypeOverlay(props: OverlayProps) {
  const isShown = useEditorState((state) => state.linksShown);
  const page = useSessionValue(currentPage);
  return isShown && page && <PageLinks {...props} page={page} />;
}

function PageLinks({ canvas, view, boxes, gesture, page }: OverlayProps & { readonly page: DesignPage }) {
  const links = useMeasuredLinks(canvas, page);
  const size = useCanvasState(canvas, (state) => state.size);
  const hasOneLayer = useEditorState(({ selection, editing }) => selection?.nodes.length === 1 && !editing);
  const hasLinks = useSessionValue((session) =>
    page.artboards.some(({ id }) => linkedLayers(boardTree(session, id)).length > 0),
  );
  const source = hasOneLayer && boxes.extent ? toScreenBox(boxes.extent, view) : null;
  const boardBoxes = new Map(page.artboards.map((board) => [board.id, toScreenBox(board, view)]));
  const start = boardBoxes.get(startBoardOf(page)?.id ?? "");
  const inView = growBox({ x: 0, y: 0, ...size }, MARK_OVERHANG_PX);
  const drag = gesture?.link;
  const canLink = page.artboards.length > 1;

  return (
    <>
      <svg aria-hidden="true" data-overlay="links" className="absolute inset-0 size-full" strokeWidth={2}>
        <ArrowHead />
        {links.map(({ key, link, from }) => {
          const [layer, target] = [toScreenBox(from, view), boardBoxes.get(link.to)];
          const span = boundsOfBoxes([layer, target ?? layer]) ?? layer;
          return boxesMeet(span, inView) && <LinkMark key={key} link={link} from={layer} target={target} />;
        })}
        {start && <LinkArrowLabel x={start.x} y={start.y - START_LABEL_RISE_PX} text="▶ Start" />}
        {source && drag && (
          <DraggedLink
            from={source}
            pointer={toScreenPoint(drag.at, view)}
            target={drag.target && { name: drag.target.name, box: toScreenBox(drag.target, view) }}
          />
        )}
      </svg>
      {source && canLink && (
        <div
          data-link-handle=""
          role="img"
          aria-label="Link to a board: drag onto it"
          title="Drag onto a board to link this layer to it"
          className="pointer-events-auto absolute grid size-4.5 -translate-1/2 cursor-crosshair place-items-center rounded-full bg-accent text-accent-ink ring-1 ring-white"
          style={{ left: endOf(source, "x"), top: middleOf(source, "y") }}
        >
          <Plus className="size-3" strokeWidth={2.5} />
        </div>
      )}
      {!hasLinks && !drag && (
        <div className="absolute inset-x-6 top-7 mx-auto w-fit max-w-md rounded-lg bg-card px-3 py-2 shadow-md">
          <p className="font-medium">No links on this page yet</p>
          <p className="text-ink-secondary text-sm">{helpText(canLink, source !== null)}</p>
        </div>
      )}
    </>
  );
}

/** Measures the linked layers in page coordinates, so that panning and zooming require no new measurements. */
function useMeasuredLinks(canvas: Canvas, page: DesignPage): readonly MeasuredLink[] {
  const [links, setLinks] = useState<readonly MeasuredLink[]>([]);
  const snapshot = useDesignDocument((state) => state.snapshot);
  const layoutRevision = useCanvasState(canvas, (state) => state.layoutRevision);
  // biome-ignore lint/correctness/useExhaustiveDependencies: layers can move without an edit
  useLayoutEffect(() => {
    const measureLinks = (board: string) =>
      linkedLayers(snapshot?.artboards.get(board)).flatMap(({ id, link }) => {
        const element = findLayerElement(board, id);
        return element ? { key: `${board}/${id}`, link, from: pageBoxOf(element, canvas.viewport.get()) } : [];
      });
    setLinks(page.artboards.flatMap(({ id }) => measureLinks(id)));
  }, [canvas, page, snapshot, layoutRevision]);
  return links;
}

function helpText(hasOtherBoards: boolean, hasSource: boolean): string {
  if (!hasOtherBoards) {
    return "Add another artboard, then select a layer and pick that board under Prototype in the right panel.";
  }
  return hasSource
    ? "Drag the dot on the selected layer onto the board a click on it should open. ▶ Present then lets you click through."
    : "Select a layer (a button, a card), then drag its dot onto another board, or pick one under Prototype in the right panel. ▶ Present then lets you click through.";
}
