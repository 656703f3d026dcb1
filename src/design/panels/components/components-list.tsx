import { Button } from "@/ui";
import { componentList, insertComponent } from "../../actions/components";
import { useDesignDocument, useDesignSession } from "../../session-context";
import { ListHeading } from "../left/list-heading";

export function ComponentsList() {
  const session = useDesignSession();
  // Select the list as a text, so that this component renders only when an entry changes, not on every commit.
  useDesignDocument(({ snapshot }) => snapshot && JSON.stringify(componentList(snapshot)));
  const { snapshot } = session.document.get();
  const components = snapshot ? componentList(snapshot) : [];
  if (components.length === 0) return null;
  return (
    <section aria-label="Components" className="flex min-h-20 flex-col border-b pb-2">
      <ListHeading title="Components" />
      <ul className="max-h-40 overflow-y-auto px-2">
        {components.map(({ ref, name, board }) => (
          <li key={ref} className="group/row flex h-control items-center gap-2 rounded-sm ps-2 text-sm hover:bg-raised">
            <span aria-hidden className="text-accent-text text-xs">
              ◆
            </span>
            <span title={`${name} · on ${board}`} className="min-w-0 flex-1 truncate">
              {name}
            </span>
            <Button
              variant="plain"
              title="Insert an instance into the selected frame, or the board"
              className="h-control! opacity-0 focus-visible:opacity-100 group-hover/row:opacity-100"
              onClick={() => insertComponent(session, ref)}
            >
              Insert
            </Button>
          </li>
        ))}
      </ul>
    </section>
  );
}
