import type { PageBox } from "../page-snapshot";

/** The part of the page to import, and the limit for the number of records. */
export class BoardArea {
  readonly #width: number;
  readonly #height: number;
  readonly #maxRecords: number;
  #records = 0;

  constructor(size: { readonly width: number; readonly height: number; readonly maxRecords: number }) {
    this.#width = size.width;
    this.#height = size.height;
    this.#maxRecords = size.maxRecords;
  }

  get records(): number {
    return this.#records;
  }

  get isFull(): boolean {
    return this.#records >= this.#maxRecords;
  }

  countRecord(): void {
    this.#records++;
  }

  excludes({ x, y, w, h }: PageBox): boolean {
    return y >= this.#height || y + h <= 0 || x >= this.#width || x + w <= 0;
  }
}
