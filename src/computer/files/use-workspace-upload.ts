import { reasonOf } from "@shared/errors/reason";
import { statusOf } from "@shared/errors/status";
import { type DragEvent, useState } from "react";
import { typedFileName } from "@/lib/files/typed-file-name";
import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { showNotice } from "@/lib/notices/notices";
import { Observable, useObservable } from "@/lib/observable/observable";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { useQuestion } from "@/ui";
import { type UploadFailure, uploadResultText, uploadWorkspaceFile } from "./upload";
import { listWorkspaceFolder, type WorkspaceEntry } from "./workspace-requests";

interface UploadTarget extends WorkspaceOwner {
  /** The folder that receives the files. If missing, drops are rejected. */
  readonly dir?: string;
  /**
   * Called when the upload has ended. This is the callback of the render in which the files were dropped, so it refers
   * to the `dir` that received them. `text` is missing if files have failed: a notice names those, because the user may
   * be looking elsewhere. If the component has unmounted by then, this is not called, and a notice shows any result.
   */
  readonly onDone: (text?: string) => void;
}

interface CheckedFiles {
  /** The files to upload, with the names to store them under. */
  readonly wanted: readonly File[];
  /** The files that are not uploaded. */
  readonly kept: readonly File[];
  readonly error?: string;
}

/** A drop zone that uploads into a workspace folder. Spread `handlers` onto its element, and render `question`. */
export function useWorkspaceUpload({ dir, onDone, ...owner }: UploadTarget) {
  /**
   * The last element that the dragged files have entered. A dragleave from another element is ignored, because it fires
   * after this element's dragenter.
   */
  const [entered, setEntered] = useState<EventTarget | null>(null);
  const [ask, question] = useQuestion();
  const [uploads] = useState(() => new Observable({ running: 0 }));
  const { running } = useObservable(uploads);
  const changeRunning = (change: 1 | -1) => uploads.change({ running: uploads.get().running + change });

  const upload = (files: readonly File[], refused?: readonly UploadFailure[]) =>
    confirmPageCloseDuring(uploadFiles(files, refused));

  async function uploadFiles(files: readonly File[], refused: readonly UploadFailure[] = []) {
    if (!dir || files.length + refused.length === 0) return;
    changeRunning(1);
    const { wanted, kept, error } = await checkFiles(dir, files);
    const unasked = error === undefined ? [] : kept.map(({ name }) => ({ name, error }));
    if (wanted.length + refused.length + unasked.length > 0) {
      const { uploaded, failed } = await uploadWorkspaceFile(owner, dir, wanted);
      const result = { uploaded, failed: [...refused, ...unasked, ...failed] };
      const text = uploadResultText(result);
      const isError = result.failed.length > 0;
      const isShown = uploads.isObserved;
      if (isShown) onDone(isError ? undefined : text);
      if (isError || !isShown) showNotice({ text, isError, ...(isError && { shownMs: Number.POSITIVE_INFINITY }) });
    }
    changeRunning(-1);
  }

  /**
   * Withholds the files that would replace existing ones, unless the user confirms the replacement. `error` is the
   * reason why the user could not be asked.
   */
  async function checkFiles(folder: string, dropped: readonly File[]): Promise<CheckedFiles> {
    let entries: readonly WorkspaceEntry[] = [];
    try {
      ({ entries } = await listWorkspaceFolder(owner, folder));
    } catch (error) {
      // The upload creates a missing folder. After any other error, it could replace files.
      if (statusOf(error) !== 404) return { wanted: [], kept: dropped, error: reasonOf(error) };
    }
    const files = dropped.map((file) => withStoredName(file, entries));
    // Files from several folders, such as those of a search, can have the same name.
    const replacing = files.filter(({ name }, index) =>
      [...entries, ...files.slice(0, index)].some((other) => other.name === name),
    );
    const [first] = replacing;
    if (!first) return { wanted: files, kept: [] };
    changeRunning(-1);
    const isConfirmed = await ask({
      title: replacing.length === 1 ? `Replace ${first.name}?` : `Replace ${replacing.length} files?`,
      body: "The folder already has a file with this name. The upload replaces it, which cannot be undone.",
      confirmLabel: "Replace",
      tone: "danger",
    });
    changeRunning(1);
    if (isConfirmed) return { wanted: files, kept: [] };
    const wanted = files.filter((file) => !replacing.includes(file));
    return { wanted, kept: replacing, ...(!uploads.isObserved && { error: "The folder has a file with this name" }) };
  }

  const handlers = {
    onDragEnter: forFiles((_transfer, target) => setEntered(target)),
    onDragLeave: forFiles((_transfer, target) => setEntered((current) => (current === target ? null : current))),
    onDragOver: forFiles((transfer) => {
      transfer.dropEffect = dir ? "copy" : "none";
    }),
    onDrop: forFiles(({ files, items }) => {
      setEntered(null);
      // A dropped folder appears as a file that cannot be read.
      const folders = [...items].map((item) => item.webkitGetAsEntry()).filter((entry) => entry?.isDirectory);
      const folderNames = folders.map((entry) => entry?.name ?? "");
      void upload(
        [...files].filter(({ name }) => !folderNames.includes(name)),
        folderNames.map((name) => ({ name, error: "It is a folder. Zip it, or drop the files inside it" })),
      );
    }),
  };
  return { over: entered !== null, uploading: running > 0, handlers, upload, question };
}

/**
 * Normalises the name of a file with `typedFileName`. If the folder has a file whose name looks the same, uses that
 * name instead, so that the upload replaces the file.
 */
function withStoredName(file: File, entries: readonly WorkspaceEntry[]): File {
  const typed = typedFileName(file.name);
  const name = entries.find((entry) => typedFileName(entry.name) === typed)?.name ?? typed;
  return name === file.name ? file : new File([file], name, { type: file.type, lastModified: file.lastModified });
}

/** Wraps an event handler so that it handles only drags that contain files. */
function forFiles(handle: (transfer: DataTransfer, target: EventTarget) => void) {
  return (event: DragEvent) => {
    if (!hasDraggedFiles(event)) return;
    event.preventDefault();
    event.stopPropagation();
    handle(event.dataTransfer, event.target);
  };
}

function hasDraggedFiles({ dataTransfer }: DragEvent): boolean {
  return dataTransfer.types.includes("Files");
}
