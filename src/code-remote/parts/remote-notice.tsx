import { Banner } from "@/ui";

export interface RemoteNoticeProps {
  readonly tone: "warn" | "plain";
  readonly text: string;
}

export function RemoteNotice({ tone, text }: RemoteNoticeProps) {
  if (tone === "warn") return <Banner tone="warning">{text}</Banner>;
  return (
    <p role="status" className="wrap-break-word rounded-lg bg-raised px-3 py-2.5">
      {text}
    </p>
  );
}
