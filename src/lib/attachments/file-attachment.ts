/** A file that goes with a message. */
export interface FileAttachment {
  readonly kind: "file";
  readonly id: string;
  /** Where it was uploaded to, or where it lies on the person's own computer. */
  readonly path: string;
  readonly name: string;
  /** In bytes. */
  readonly size: number;
}

export function fileAttachment(name: string, path: string, size: number): FileAttachment {
  return { kind: "file", id: crypto.randomUUID(), path, name, size };
}
