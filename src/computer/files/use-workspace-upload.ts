import { type DragEvent, useState } from "react";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { type UploadFailure, uploadResultText, uploadWorkspaceFile, type WorkspaceUploadResult } from "./upload";

interface UploadTarget extends WorkspaceOwner {
  /** The folder that receives the files. Without one, drops are refused. */
  readonly dir?: string;
  /** The callback from the time of the drop is called, so it sees that drop's `dir`. */
  readonly onDone: (text: string, result: WorkspaceUploadResult) => void;
}

/** A drop zone that uploads into a workspace folder. Spread `handlers` onto its element. */
export function useWorkspaceUpload({ dir, onDone, ...owner }: UploadTarget) {
  // dragenter on the next element fires before dragleave on the previous one, so count the depth.
  const [depth, setDepth] = useState(0);
  const [uploads, setUploads] = useState(0);

  async function upload(files: readonly File[], refused: readonly UploadFailure[] = []) {
    if (!dir || files.length + refused.length === 0) return;
    setUploads((count) => count + 1);
    const { uploaded, failed } = await uploadWorkspaceFile(owner, dir, files);
    const result = { uploaded, failed: [...refused, ...failed] };
    onDone(uploadResultText(result), result);
    setUploads((count) => count - 1);
  }

  const handlers = {
    onDragEnter: forFiles(() => setDepth((count) => count + 1)),
    onDragLeave: forFiles(() => setDepth((count) => Math.max(0, count - 1))),
    onDragOver: forFiles((transfer) => {
      transfer.dropEffect = dir ? "copy" : "none";
    }),
    onDrop: forFiles(({ files, items }) => {
      setDepth(0);
      // A dropped folder appears as a file that cannot be read.
      const folders = [...items].map((item) => item.webkitGetAsEntry()).filter((entry) => entry?.isDirectory);
      const folderNames = folders.map((entry) => entry?.name ?? "");
      void upload(
        [...files].filter(({ name }) => !folderNames.includes(name)),
        folderNames.map((name) => ({ name, error: "It is a folder. Zip it, or drop the files inside it" })),
      );
    }),
  };
  return { over: depth > 0, uploading: uploads > 0, handlers, upload };
}

/** Wraps a handler so that it takes the drags that carry files and lets all others pass. */
function forFiles(handle: (transfer: DataTransfer) => void) {
  return (event: DragEvent) => {
    if (!hasDraggedFiles(event)) return;
    event.preventDefault();
    event.stopPropagation();
    handle(event.dataTransfer);
  };
}

function hasDraggedFiles({ dataTransfer }: DragEvent): boolean {
  return dataTransfer.types.includes("Files");
}
