import type { CodeRuntime } from "@shared/code/desktop-modules";

export function register(runtime: CodeRuntime): void {
  runtime.handle("havrel:dialog:chooseFolder", () => runtime.chooseFolder());
}
