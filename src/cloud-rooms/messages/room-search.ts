import type { RoomMessage } from "@shared/rooms/cloud-rooms";

export interface RoomSearch {
  readonly query: string;
  /** The numbers of the messages that match. */
  readonly hits: ReadonlySet<number>;
  readonly current: number | undefined;
}

function normalizeQuery(query: string): string {
  return query.trim().toLowerCase();
}

/** The numbers of the messages whose text or sender contains the query. */
export function roomSearchHits(messages: readonly RoomMessage[], query: string): readonly number[] {
  const wanted = normalizeQuery(query);
  if (!wanted) return [];
  const matches = ({ text, sender_label }: RoomMessage) =>
    text.toLowerCase().includes(wanted) || sender_label.toLowerCase().includes(wanted);
  return messages.filter(matches).map(({ seq }) => seq);
}

/** The next hit in a direction, around the ends. Returns -1 without hits. */
export function stepHitIndex(index: number, count: number, direction: 1 | -1): number {
  if (count === 0) return -1;
  if (index < 0 || index >= count) return direction === 1 ? 0 : count - 1;
  return (index + direction + count) % count;
}

const HITS = "orvane-room-search";
const CURRENT = "orvane-room-search-current";

/** Marks each occurrence in the rendered hits, without changing the page. Returns the function that removes the marks. */
export function paintRoomSearch(list: HTMLElement, { query, hits, current }: RoomSearch): () => void {
  const wanted = normalizeQuery(query);
  if (!wanted || typeof Highlight === "undefined") return () => {};
  const marks = { [HITS]: new Highlight(), [CURRENT]: new Highlight() };
  for (const row of list.querySelectorAll<HTMLElement>("[data-seq]")) {
    const seq = Number(row.dataset.seq);
    if (!hits.has(seq)) continue;
    const texts = document.createTreeWalker(row, NodeFilter.SHOW_TEXT);
    for (let node = texts.nextNode(); node; node = texts.nextNode()) {
      for (const offset of matchOffsets(node.textContent ?? "", wanted)) {
        const range = new Range();
        range.setStart(node, offset);
        range.setEnd(node, offset + wanted.length);
        marks[seq === current ? CURRENT : HITS].add(range);
      }
    }
  }
  for (const [name, highlight] of Object.entries(marks)) CSS.highlights.set(name, highlight);
  return () => {
    for (const name of Object.keys(marks)) CSS.highlights.delete(name);
  };
}

function matchOffsets(text: string, wanted: string): readonly number[] {
  const searched = text.toLowerCase();
  if (searched.length !== text.length) return []; // some capitals have longer small letters, which would shift the marks
  const offsets: number[] = [];
  for (let at = searched.indexOf(wanted); at >= 0; at = searched.indexOf(wanted, at + wanted.length)) offsets.push(at);
  return offsets;
}
