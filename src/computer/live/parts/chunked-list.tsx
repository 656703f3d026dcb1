import { isDeepEqual } from "@shared/values/deep-equal";
import type { ComponentType } from "react";
import { memo } from "@/lib/language/use-language";

const CHUNK_SIZE = 20;

interface ChunkedListProps<Item> {
  readonly items: readonly Item[];
  readonly Row: ComponentType<{ readonly item: Item }>;
  /** The class of each chunk's element. */
  readonly className?: string;
}

/**
 * A list that grows at its end. It is rendered in chunks, and only changed chunks render again, so that adding a row
 * costs the same at any length.
 */
export function ChunkedList<Item>({ items, ...chunkProps }: ChunkedListProps<Item>) {
  const starts = Array.from({ length: Math.ceil(items.length / CHUNK_SIZE) }, (_, index) => index * CHUNK_SIZE);
  return starts.map((start) => (
    <MemoizedChunk key={start} items={items.slice(start, start + CHUNK_SIZE)} {...chunkProps} />
  ));
}

function Chunk<Item>({ items, Row, className }: ChunkedListProps<Item>) {
  return (
    <div className={className}>
      {items.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: rows are only added and removed at the end
        <Row key={index} item={item} />
      ))}
    </div>
  );
}

// The cast restores the type parameter, which `memo` drops.
const MemoizedChunk = memo(
  Chunk,
  ({ items: before }, { items }) =>
    before.length === items.length && items.every((item, index) => isDeepEqual(item, before[index])),
) as typeof Chunk;
