import { SquareDashedMousePointer } from "lucide-react";
import { memo } from "react";
import { Banner, Button } from "@/ui";
import { useDesignDocument } from "../../session-context";
import { useAgentChat, useAgentState } from "../chat/agent-chat";
import type { AgentRow, ErrorRow, UserRow } from "../chat/rows";
import { startTurn } from "../chat/turns";
import { ChangesCard } from "./changes-card";
import { PermissionCard } from "./permission-card";
import { Reply } from "./reply";

export const AgentRowView = memo(function AgentRowView({ row }: { readonly row: AgentRow }) {
  switch (row.role) {
    case "user":
      return <UserMessage row={row} />;
    case "agent":
      return row.live ? <GrowingReply /> : <Reply row={row} />;
    case "permission":
      return <PermissionCard row={row} />;
    case "error":
      return <ErrorMessage row={row} />;
    case "changes":
      return <ChangesCard row={row} />;
  }
});

function GrowingReply() {
  const reply = useAgentState((state) => state.reply);
  return reply && <Reply row={reply} />;
}

function UserMessage({ row: { text, chip, images } }: { readonly row: UserRow }) {
  return (
    <article
      aria-label="You"
      className="wrap-anywhere ml-auto w-fit max-w-[85%] rounded-xl bg-bubble-user px-3 py-2 text-bubble-user-ink"
    >
      {chip && (
        <p className="mb-0.5 flex items-center gap-1.5 text-sm opacity-75">
          <SquareDashedMousePointer className="size-3.5 flex-none" />
          <span className="truncate">{chip}</span>
        </p>
      )}
      <p className="whitespace-pre-wrap">{text}</p>
      {images.length > 0 && (
        <div className="mt-2 flex flex-wrap gap-1.5">
          {images.map((image, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a sent message never changes
            <img key={index} src={image} alt="" className="h-20 max-w-35 rounded-md object-cover" />
          ))}
        </div>
      )}
    </article>
  );
}

function ErrorMessage({ row: { text, fix } }: { readonly row: ErrorRow }) {
  const chat = useAgentChat();
  const isRunning = useAgentState(({ run }) => run !== null);
  const isBroken = useDesignDocument(({ snapshot }) => fix !== undefined && snapshot?.errors.has(fix.board));
  return (
    <Banner
      action={
        fix &&
        isBroken && (
          <Button disabled={isRunning} onClick={() => void startTurn(chat, { text: fix.prompt })}>
            Fix it
          </Button>
        )
      }
    >
      {text}
    </Banner>
  );
}
