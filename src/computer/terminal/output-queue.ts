import type { Terminal } from "@xterm/xterm";

type Chunk = string | Uint8Array;

/**
 * The maximum amount of output that xterm has received but not parsed. It is small, because such output can no longer
 * be discarded.
 */
const MAX_UNPARSED = 256 * 1024;
/** The maximum backlog. Beyond it, the oldest output is dropped. It is far more than the scrollback holds. */
const MAX_BACKLOG = 64 * 1024 * 1024;
/** The maximum backlog after an interrupt, when megabytes of the program's output may still be arriving. */
const MAX_BACKLOG_INTERRUPTED = 64 * 1024;

/**
 * Queues output that arrives faster than the terminal can show it, since a WebSocket has no backpressure. Unlike
 * xterm's own buffer, the queue can be discarded, so that an interrupted program does not seem to continue.
 */
export class OutputQueue {
  readonly #terminal: Pick<Terminal, "write">;
  /** A set, because removing its first item takes constant time, unlike in an array. */
  readonly #waiting = new Set<{ readonly chunk: Chunk }>();
  #backlog = 0;
  #unparsed = 0;
  #maxBacklog = MAX_BACKLOG;

  constructor(terminal: Pick<Terminal, "write">) {
    this.#terminal = terminal;
  }

  push(chunk: Chunk): void {
    this.#waiting.add({ chunk });
    this.#backlog += chunk.length;
    this.#drain();
  }

  /** Discards the backlog. Until `resume`, only the end of new output is kept. */
  interrupt(): void {
    this.discard();
    this.#maxBacklog = MAX_BACKLOG_INTERRUPTED;
  }

  resume(): void {
    this.#maxBacklog = MAX_BACKLOG;
  }

  discard(): void {
    this.#waiting.clear();
    this.#backlog = 0;
  }

  #drain(): void {
    for (const item of this.#waiting) {
      const isOverflowing = this.#backlog - item.chunk.length > this.#maxBacklog;
      if (this.#unparsed >= MAX_UNPARSED && !isOverflowing) return;
      this.#waiting.delete(item);
      this.#backlog -= item.chunk.length;
      if (!isOverflowing) this.#write(item.chunk);
    }
  }

  #write(chunk: Chunk): void {
    this.#unparsed += chunk.length;
    this.#terminal.write(chunk, () => {
      this.#unparsed -= chunk.length;
      this.#drain();
    });
  }
}
