import { useState } from "react";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { useBriefValue } from "@/ui";
import { useWorkspaceUpload } from "../../files/use-workspace-upload";

const NOTICE_MS = 5000;

/** Uploads dropped files into `dir`. `finished` counts the uploads that have ended. */
export function useDropZone(owner: WorkspaceOwner, dir: string) {
  const [notice, showNotice] = useBriefValue<string>(NOTICE_MS);
  const [finished, setFinished] = useState(0);
  const { over, uploading, handlers, question } = useWorkspaceUpload({
    ...owner,
    dir,
    onDone(text) {
      if (text) showNotice(text);
      setFinished((count) => count + 1);
    },
  });
  return { over, handlers, finished, question, status: uploading ? "Uploading…" : notice };
}

interface DropFeedbackProps {
  readonly zone: ReturnType<typeof useDropZone>;
  readonly folderName: string;
}

/** The feedback during a drop and its upload. It covers the nearest positioned ancestor. */
export function DropFeedback({ zone: { over, status, question }, folderName }: DropFeedbackProps) {
  return (
    <div className="pointer-events-none absolute inset-0 grid text-white *:col-start-1 *:row-start-1">
      {over && (
        <p className="m-2 grid place-items-center rounded-xl border-2 border-white/70 border-dashed bg-black/65 font-medium text-lg">
          Drop to upload to {folderName}
        </p>
      )}
      <p role="status" className="mx-4 mb-22 self-end justify-self-center rounded-lg bg-black/85 px-3 py-1.5 empty:p-0">
        {status}
      </p>
      {question}
    </div>
  );
}
