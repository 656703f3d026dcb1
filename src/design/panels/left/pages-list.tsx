import type { DesignPage } from "@shared/design/types";
import { ArrowDown, ArrowUp, File, Pencil, Plus, Trash2 } from "lucide-react";
import { type DragEvent, useState } from "react";
import { FloatingMenu, MenuItem, type MenuPoint, MenuSeparator } from "@/ui";
import { classNames } from "@/ui/class-names";
import { showPage } from "../../actions/boards";
import { addPage, deletePageWithUndo, renamePage, reorderPage } from "../../actions/pages";
import { currentPage } from "../../model/session";
import { useDesignDocument, useDesignSession, useSessionValue } from "../../session-context";
import { IconToggle } from "../controls/choice-fields";
import { ListHeading } from "./list-heading";
import { RenameInput, RowButton } from "./row-controls";

/** The drag of a page in the list. `slot` is the index of the row above which it would be dropped. */
interface PageDrag {
  readonly id: string;
  readonly slot?: number;
}

export function PagesList() {
  const session = useDesignSession();
  const pages = useDesignDocument(({ snapshot }) => snapshot?.manifest.pages) ?? [];
  const [drag, setDrag] = useState<PageDrag | null>(null);

  function pointAtSlot(event: DragEvent, index: number) {
    if (!drag) return;
    event.preventDefault();
    const { top, height } = event.currentTarget.getBoundingClientRect();
    const slot = event.clientY < top + height / 2 ? index : index + 1;
    if (slot !== drag.slot) setDrag({ id: drag.id, slot });
  }

  function dropPage(event: DragEvent) {
    if (drag?.slot === undefined) return;
    event.preventDefault();
    const from = pages.findIndex(({ id }) => id === drag.id);
    reorderPage(session, drag.id, drag.slot > from ? drag.slot - 1 : drag.slot);
    setDrag(null);
  }

  return (
    <>
      <ListHeading title="Pages">
        <IconToggle label="Add page" icon={<Plus />} onClick={() => addPage(session)} />
      </ListHeading>
      <ul aria-label="Pages" className="max-h-36 min-h-9 overflow-y-auto border-b px-2 pb-2" onDrop={dropPage}>
        {pages.map((page, index) => (
          <li
            key={page.id}
            className={classNames("relative", drag?.id === page.id && "opacity-50")}
            onDragStart={({ dataTransfer }) => {
              dataTransfer.effectAllowed = "move";
              dataTransfer.setData("text/plain", page.name);
              setDrag({ id: page.id });
            }}
            onDragEnter={(event) => pointAtSlot(event, index)}
            onDragOver={(event) => pointAtSlot(event, index)}
            onDragEnd={() => setDrag(null)}
          >
            <PageRow page={page} index={index} count={pages.length} />
            {drag?.slot === index && <span className="absolute inset-x-0 top-0 h-0.5 bg-accent" />}
            {drag?.slot === pages.length && index === pages.length - 1 && (
              <span className="absolute inset-x-0 bottom-0 h-0.5 bg-accent" />
            )}
          </li>
        ))}
      </ul>
    </>
  );
}

interface PageRowProps {
  readonly page: DesignPage;
  readonly index: number;
  readonly count: number;
}

function PageRow(props: PageRowProps) {
  const { page, count } = props;
  const session = useDesignSession();
  const isCurrent = useSessionValue((current) => currentPage(current)?.id === page.id);
  const [isRenaming, setRenaming] = useState(false);
  const [menuAt, setMenuAt] = useState<MenuPoint | null>(null);
  return (
    <div
      draggable={!isRenaming}
      className={classNames(
        "group relative flex h-6.5 items-center rounded-sm text-sm transition-colors hover:bg-raised",
        isCurrent && "bg-raised font-medium",
      )}
    >
      <File className="pointer-events-none absolute start-2 size-3.5 text-ink-secondary" />
      {isRenaming ? (
        <span className="flex flex-1 ps-7.5">
          <RenameInput
            label="Page name"
            value={page.name}
            onCommit={(text) => renamePage(session, page.id, text)}
            onClose={() => setRenaming(false)}
          />
        </span>
      ) : (
        <button
          type="button"
          aria-current={isCurrent}
          className="h-full min-w-0 flex-1 truncate rounded-sm ps-7.5 text-start -outline-offset-2"
          onClick={() => showPage(session, page.id)}
          onDoubleClick={() => setRenaming(true)}
          onKeyDown={(event) => event.key === "F2" && setRenaming(true)}
          onContextMenu={(event) => {
            event.preventDefault();
            setMenuAt({ x: event.clientX, y: event.clientY });
          }}
        >
          {page.name}
        </button>
      )}
      {count > 1 && !isRenaming && (
        <RowButton
          label={`Delete ${page.name}`}
          icon={Trash2}
          className="w-6 opacity-0 focus-visible:opacity-100 group-hover:opacity-100"
          onClick={() => deletePageWithUndo(session, page.id)}
        />
      )}
      {menuAt && <PageMenu {...props} at={menuAt} onRename={() => setRenaming(true)} onClose={() => setMenuAt(null)} />}
    </div>
  );
}

interface PageMenuProps extends PageRowProps {
  readonly at: MenuPoint;
  readonly onRename: () => void;
  readonly onClose: () => void;
}

function PageMenu({ page, index, count, at, onRename, onClose }: PageMenuProps) {
  const session = useDesignSession();
  const closeAnd = (run: () => void) => () => {
    onClose();
    run();
  };
  const moveBy = (step: number) => closeAnd(() => reorderPage(session, page.id, index + step));
  const boards = page.artboards.length;
  const consequence = `${boards} ${boards === 1 ? "artboard goes" : "artboards go"} with it`;
  return (
    <FloatingMenu at={at} label="Page" width={200} onClose={onClose}>
      <MenuItem compact icon={<Pencil />} title="Rename" onClick={closeAnd(onRename)} />
      {index > 0 && <MenuItem compact icon={<ArrowUp />} title="Move up" onClick={moveBy(-1)} />}
      {index < count - 1 && <MenuItem compact icon={<ArrowDown />} title="Move down" onClick={moveBy(1)} />}
      <MenuSeparator />
      <MenuItem
        compact
        danger
        wrap
        icon={<Trash2 />}
        title="Delete page"
        detail={count > 1 ? consequence : "A design keeps at least one page"}
        disabled={count === 1}
        onClick={closeAnd(() => deletePageWithUndo(session, page.id))}
      />
    </FloatingMenu>
  );
}
