import type { DesignLink, DesignPage } from "@shared/design/types";
import { type KeyboardEvent, useEffect, useState } from "react";
import { ModalLayer } from "@/ui/modal-layer";
import { startBoardOf } from "../model/prototype/links";
import { followLink, type PresentState, presentBack, presentStart, stepBoard } from "../model/prototype/navigation";
import { currentPage, selectedBoard } from "../model/session";
import { useDesignSession, useEditorState, useSessionValue } from "../session-context";
import { PresentBar } from "./present-bar";
import { LINK_TRANSITION_MS, Stage } from "./stage";

/** Presents the current page, one board at a time. It shows the live design, so edits appear immediately. */
export function PresentMode() {
  const isPresenting = useEditorState((state) => state.presenting);
  const page = useSessionValue(currentPage);
  return isPresenting && page && <Presentation page={page} />;
}

interface Visit {
  readonly state: PresentState;
  /** A counter that increases with each visit, so that each one renders a new stage. */
  readonly number: number;
  /** The previously visited board, which is visible during the transition. */
  readonly outgoing?: string;
}

function Presentation({ page }: { readonly page: DesignPage }) {
  const session = useDesignSession();
  const boardOf = (id: string | undefined) => page.artboards.find((board) => board.id === id);
  const [openedOn] = useState(selectedBoard(session)?.id);
  const start = boardOf(openedOn) ?? startBoardOf(page);
  const [visit, setVisit] = useState<Visit>({ state: presentStart(start?.id ?? ""), number: 0 });
  const boardIds = page.artboards.map(({ id }) => id);
  const state = { ...visit.state, history: visit.state.history.filter((id) => boardIds.includes(id)) };
  const [board, outgoing, fallback] = [boardOf(state.board), boardOf(visit.outgoing), startBoardOf(page)];
  if (!board && fallback) setVisit({ state: presentStart(fallback.id), number: visit.number + 1 });

  useEffect(() => {
    if (!visit.outgoing) return undefined;
    const timer = setTimeout(
      () => setVisit((current) => (current === visit ? { ...visit, outgoing: undefined } : current)),
      LINK_TRANSITION_MS,
    );
    return () => clearTimeout(timer);
  }, [visit]);

  /** Shows the next board. Returns false if there is none. */
  function goTo(next: PresentState | null): boolean {
    const left = next?.transition === "instant" ? undefined : state.board;
    if (next) setVisit({ state: next, number: visit.number + 1, outgoing: left });
    return next !== null;
  }
  const openLink = (link: DesignLink) => goTo(followLink(state, link, boardIds));
  const goToNeighbour = (direction: 1 | -1) => goTo(stepBoard(state, boardIds, direction));
  const goBack = () => goTo(presentBack(state, state.transition));
  const close = () => session.editor.set({ presenting: false });

  function handleKeyDown(event: KeyboardEvent<HTMLElement>) {
    const act = { Backspace: goBack, ArrowRight: () => goToNeighbour(1), ArrowLeft: () => goToNeighbour(-1) }[
      event.key
    ];
    if (!act) return;
    event.preventDefault();
    // The focused board is about to be unmounted. Move the focus first, because Present would miss the next key press.
    if (event.target instanceof Element && event.target.closest("[data-present-stage]")) event.currentTarget.focus();
    act();
  }

  return (
    <ModalLayer
      role="dialog"
      aria-modal
      aria-label="Present"
      className="flex size-full flex-col overflow-clip bg-inset text-ink"
      onClose={close}
      onKeyDown={handleKeyDown}
    >
      <PresentBar
        name={board?.name ?? page.name}
        position={boardIds.indexOf(state.board) + 1}
        count={boardIds.length}
        canGoBack={state.history.length > 0}
        onStep={goToNeighbour}
        onBack={goBack}
        onRestart={() => start && goTo(presentStart(start.id))}
        onClose={close}
      />
      <div className="relative grid min-h-0 flex-1 place-items-center">
        {!board && <p className="text-ink-secondary">This page has no artboards to present.</p>}
        {outgoing && <Stage key={visit.number - 1} board={outgoing} arrival={state} isOutgoing onFollow={openLink} />}
        {board && <Stage key={visit.number} board={board} arrival={state} onFollow={openLink} />}
      </div>
    </ModalLayer>
  );
}
