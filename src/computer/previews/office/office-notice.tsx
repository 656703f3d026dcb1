import { FileText } from "lucide-react";
import { PreviewNotice } from "../preview-parts";

export function OfficeNotice({ text }: { readonly text: string }) {
  return (
    <div className="size-full bg-inset">
      <PreviewNotice icon={<FileText className="size-6 text-ink-tertiary" />} text={text} />
    </div>
  );
}
