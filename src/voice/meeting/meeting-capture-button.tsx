import { NotebookPen, Square } from "lucide-react";
import { useEffect } from "react";
import { botDraftId } from "@/lib/drafts/draft";
import { appendToDraft } from "@/lib/drafts/drafts";
import { emptyComposerField, focusComposerEnd, isComposerField } from "@/lib/drafts/focus-composer";
import { translate } from "@/lib/language/translate";
import { showNotice } from "@/lib/notices/notices";
import { useObservable } from "@/lib/observable/observable";
import { clockDuration } from "@/lib/time/duration";
import { attachRecording, recordingFile } from "@/lib/voice/attach-recording";
import { canRecordAudio } from "@/lib/voice/microphones";
import { useStore } from "@/store";
import { ElapsedTimer, IconButton, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { meetingState, registerMeetingOutlet, startMeetingRecording, stopMeeting } from "./meeting-recorder";

export interface MeetingCaptureButtonProps {
  readonly botId: string;
  readonly threadId: string;
  /** Classes that apply only while nothing is being recorded, because a running recording must always be visible. */
  readonly idleClassName?: string;
}

/** Records a meeting and puts the request for its notes into the shown thread's draft. */
export function MeetingCaptureButton({ botId, threadId, idleClassName }: MeetingCaptureButtonProps) {
  const store = useStore();
  const { status, startedAt } = useObservable(meetingState);
  useEffect(() => {
    const draftId = botDraftId(botId, threadId);
    let isShown = true;
    const hide = registerMeetingOutlet({
      onError: (message) => store.dispatch({ type: "error", message }),
      onDone(request, untranscribed) {
        // Transcribing takes a while. If the user is typing by now, the focus and the caret must stay where they are.
        const field = document.activeElement;
        const isTyping = field !== emptyComposerField() && field?.matches("input, textarea, [contenteditable]");
        const caret = isComposerField(field) ? field.selectionEnd : null;
        appendToDraft(draftId, request);
        if (!isShown) showNotesReady();
        else if (!isTyping) focusComposerEnd();
        else if (isComposerField(field)) field.setSelectionRange(caret, caret);
        for (const [index, recording] of untranscribed.entries()) {
          attachRecording(draftId, recordingFile(recording, `meeting-${index + 1}`));
        }
      },
    });
    return () => {
      isShown = false;
      hide();
    };
    function showNotesReady() {
      const name = store.state().bots.find(({ id }) => id === botId)?.name ?? "";
      showNotice({
        text: translate("meeting.written"),
        action: {
          label: translate("chat.openConversationWith", { name }),
          run: () => store.selectThread({ botId, threadId }),
        },
        shownMs: Number.POSITIVE_INFINITY,
      });
    }
  }, [botId, threadId, store]);

  if (!canRecordAudio()) return null;
  if (status === "idle") {
    return (
      <IconButton
        data-testid="meeting-capture"
        icon={<NotebookPen />}
        label={translate("meeting.record")}
        hint={translate("meeting.recordHint")}
        className={idleClassName}
        onClick={() => void startMeetingRecording()}
      />
    );
  }
  const isRecording = status === "recording";
  return (
    <div
      className={classNames(
        "flex h-control flex-none items-center gap-1 rounded-md ps-2 font-medium",
        isRecording ? "bg-danger-tint" : "bg-raised pe-2",
      )}
    >
      <span role="status" className="flex items-center gap-1.5">
        {isRecording ? <span className="size-2 animate-breathe rounded-full bg-danger @max-4xl:hidden" /> : <Spinner />}
        {startedAt === undefined ? (
          <span className="@max-4xl:sr-only">{translate("meeting.writingUp")}</span>
        ) : (
          <ElapsedTimer since={startedAt} format={clockDuration} />
        )}
      </span>
      {isRecording && (
        <IconButton
          icon={<Square className="size-3.5 text-danger" />}
          label={translate("meeting.stopAria")}
          hint={translate("meeting.stopHint")}
          onClick={() => void stopMeeting()}
        />
      )}
    </div>
  );
}
