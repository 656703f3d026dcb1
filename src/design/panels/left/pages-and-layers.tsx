import type { DesignArtboard } from "@shared/design/types";
import { useVirtualizer } from "@tanstack/react-virtual";
import { File, Frame } from "lucide-react";
import { memo, type ReactNode, useRef } from "react";
import { classNames } from "@/ui/class-names";
import { showBoard, showPage } from "../../actions/boards";
import { selectedBoardIds } from "../../model/selection";
import { currentPage } from "../../model/session";
import { useDesignDocument, useDesignSession, useEditorState, useSessionValue } from "../../session-context";

const ROW_HEIGHT = 26;

/** The Design tab: the design's pages, and the boards of the current one. */
export function PagesAndLayers() {
  const session = useDesignSession();
  const pages = useDesignDocument(({ snapshot }) => snapshot?.manifest.pages);
  const page = useSessionValue(currentPage);
  return (
    <>
      <Heading>Pages</Heading>
      <div className="max-h-36 flex-none overflow-y-auto border-b px-2 pb-2">
        {pages?.map(({ id, name }) => (
          <Row key={id} icon={<File />} name={name} isCurrent={id === page?.id} onClick={() => showPage(session, id)} />
        ))}
      </div>
      <Heading>Layers</Heading>
      {page && <BoardList key={page.id} boards={page.artboards} />}
    </>
  );
}

function Heading({ children }: { readonly children: string }) {
  return (
    <h2 className="flex-none px-4 pt-4.25 pb-2 font-semibold text-2xs text-ink-secondary uppercase tracking-wider">
      {children}
    </h2>
  );
}

/** Virtualised: the browser goes through every mounted row on each frame in which the canvas repaints. */
function BoardList({ boards }: { readonly boards: readonly DesignArtboard[] }) {
  const scroller = useRef<HTMLDivElement>(null);
  const virtualizer = useVirtualizer({
    count: boards.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: 4,
  });
  const rows = virtualizer.getVirtualItems();
  return (
    <div ref={scroller} className="min-h-0 flex-1 overflow-y-auto px-2 pb-2 [overflow-anchor:none]">
      <div style={{ height: virtualizer.getTotalSize(), paddingTop: rows[0]?.start }}>
        {rows.map(({ index }) => {
          const board = boards[index];
          return board && <BoardRow key={board.id} id={board.id} name={board.name} />;
        })}
      </div>
      {boards.length === 0 && (
        <p className="px-2 text-ink-secondary text-sm">No artboards on this page. Draw one with the Frame tool.</p>
      )}
    </div>
  );
}

const BoardRow = memo(function BoardRow({ id, name }: { readonly id: string; readonly name: string }) {
  const session = useDesignSession();
  const isSelected = useEditorState(({ selection }) => selection !== null && selectedBoardIds(selection).includes(id));
  return <Row icon={<Frame />} name={name} isCurrent={isSelected} onClick={() => showBoard(session, id)} />;
});

interface RowProps {
  readonly icon: ReactNode;
  readonly name: string;
  readonly isCurrent: boolean;
  readonly onClick: () => void;
}

function Row({ icon, name, isCurrent, onClick }: RowProps) {
  return (
    <button
      type="button"
      aria-current={isCurrent}
      className={classNames(
        "flex h-6.5 w-full items-center gap-2 rounded-sm px-2 text-start text-sm -outline-offset-2 transition-colors hover:bg-raised",
        isCurrent && "bg-raised font-medium",
      )}
      onClick={onClick}
    >
      <span className="text-ink-secondary *:size-3.5">{icon}</span>
      <span className="truncate">{name}</span>
    </button>
  );
}
