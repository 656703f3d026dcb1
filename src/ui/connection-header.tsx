import type { ReactNode } from "react";
import { classNames } from "./class-names";
import { StatusTag } from "./status-tag";

export interface ConnectionHeaderProps {
  readonly label: string;
  readonly tag?: string;
  /** The status text of a connected service, such as "Connected". Omit it while the service is not connected. */
  readonly state?: string | false;
  /** A control at the end of the header. */
  readonly children?: ReactNode;
}

/** The heading of a form that connects a service. A coloured dot and `state` show whether it is connected. */
export function ConnectionHeader({ label, tag, state, children }: ConnectionHeaderProps) {
  return (
    <div className="flex items-start">
      <div className="flex min-h-control min-w-0 flex-1 flex-wrap items-center gap-x-2">
        <span className={classNames("size-2 flex-none rounded-full", state ? "bg-success" : "bg-control")} />
        <span className="font-medium">{label}</span>
        {tag && <StatusTag>{tag}</StatusTag>}
        {state && <span className="text-sm text-success">{state}</span>}
      </div>
      {children && <div className="-mr-1.5">{children}</div>}
    </div>
  );
}
