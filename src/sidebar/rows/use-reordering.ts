import { type DragEvent, useState } from "react";
import type { Place } from "../sections/list-order";

/** The key being dragged, and its current drop target. */
interface Drag {
  readonly key: string;
  readonly target?: { readonly key: string; readonly place: Place };
}

export interface Reordering {
  /** The drag's MIME type, which keeps nested lists from accepting each other's items. */
  readonly type: string;
  /** Serialize and parse the drag data. `read` returns undefined for a drag from another list. */
  readonly write: (key: string) => string;
  readonly read: (data: string) => string | undefined;
  readonly isEnabled: boolean;
  readonly onDrop: (key: string, target: string, place: Place) => void;
}

/** Drag-and-drop reordering for a list. */
export function useReordering({ type, write, read, isEnabled, onDrop }: Reordering) {
  const [drag, setDrag] = useState<Drag>();
  const endDrag = () => setDrag(undefined);
  const isDragOfThisList = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes(type);

  return {
    /** Props for an item's drag handle. */
    handle: (key: string) => ({
      draggable: isEnabled,
      onDragStart(event: DragEvent) {
        event.stopPropagation();
        event.dataTransfer.effectAllowed = "move";
        event.dataTransfer.setData(type, write(key));
        setDrag({ key });
      },
      onDragEnd: endDrag,
    }),
    /** Props for an item as a drop target. */
    target: (key: string) => ({
      onDragOver(event: DragEvent) {
        if (!isDragOfThisList(event)) return;
        event.stopPropagation();
        if (!drag || !isEnabled) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = "move";
        const place = dropPlaceAt(event);
        if (drag.target?.key !== key || drag.target.place !== place) setDrag({ ...drag, target: { key, place } });
      },
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        if (drag?.target?.key !== key) return;
        if (relatedTarget instanceof Node && currentTarget.contains(relatedTarget)) return;
        setDrag({ key: drag.key });
      },
      onDrop(event: DragEvent) {
        if (!isDragOfThisList(event)) return;
        event.preventDefault();
        event.stopPropagation();
        const dropped = read(event.dataTransfer.getData(type));
        if (dropped !== undefined && isEnabled) onDrop(dropped, key, dropPlaceAt(event));
        endDrag();
      },
    }),
    isDragged: (key: string) => drag?.key === key,
    /** The side of an item on which to show the drop indicator, if any. */
    dropPlace: (key: string): Place | undefined =>
      drag && drag.key !== key && drag.target?.key === key ? drag.target.place : undefined,
  };
}

function dropPlaceAt({ currentTarget, clientY }: DragEvent): Place {
  const { top, height } = currentTarget.getBoundingClientRect();
  return clientY < top + height / 2 ? "before" : "after";
}
