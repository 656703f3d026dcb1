import { type DragEvent, useState } from "react";
import type { Place } from "../sections/list-order";

/** Something of a list is being dragged, and would be dropped beside something else. */
interface Drag {
  readonly key: string;
  readonly target?: { readonly key: string; readonly place: Place };
}

export interface Reordering {
  /** The data type of the drag, which keeps lists inside each other apart. */
  readonly type: string;
  /** What the drag carries, and how that is read: a drag from elsewhere gives nothing. */
  readonly write: (key: string) => string;
  readonly read: (data: string) => string | undefined;
  readonly isEnabled: boolean;
  readonly onDrop: (key: string, target: string, place: Place) => void;
}

/** Lets the entries of a list be dragged to another place in it. */
export function useReordering({ type, write, read, isEnabled, onDrop }: Reordering) {
  const [drag, setDrag] = useState<Drag>();
  const end = () => setDrag(undefined);
  const isOurs = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes(type);

  return {
    /** For what is taken hold of. */
    handle: (key: string) => ({
      draggable: isEnabled,
      onDragStart(event: DragEvent) {
        event.stopPropagation();
        event.dataTransfer.effectAllowed = "move";
        event.dataTransfer.setData(type, write(key));
        setDrag({ key });
      },
      onDragEnd: end,
    }),
    /** For what it can be dropped beside. */
    target: (key: string) => ({
      onDragOver(event: DragEvent) {
        if (!isOurs(event)) return;
        event.stopPropagation();
        if (!drag || !isEnabled) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = "move";
        const place = placeAt(event);
        if (drag.target?.key !== key || drag.target.place !== place) setDrag({ ...drag, target: { key, place } });
      },
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        if (drag?.target?.key !== key) return;
        if (relatedTarget instanceof Node && currentTarget.contains(relatedTarget)) return;
        setDrag({ key: drag.key });
      },
      onDrop(event: DragEvent) {
        if (!isOurs(event)) return;
        event.preventDefault();
        event.stopPropagation();
        const dropped = read(event.dataTransfer.getData(type));
        if (dropped !== undefined && isEnabled) onDrop(dropped, key, placeAt(event));
        end();
      },
    }),
    isDragged: (key: string) => drag?.key === key,
    /** Where a line shows that the drop would go. */
    dropPlace: (key: string): Place | undefined =>
      drag && drag.key !== key && drag.target?.key === key ? drag.target.place : undefined,
  };
}

function placeAt({ currentTarget, clientY }: DragEvent): Place {
  const { top, height } = currentTarget.getBoundingClientRect();
  return clientY < top + height / 2 ? "before" : "after";
}
