export { DemoReel } from "./demo-reel";
export type { ReelSceneId } from "./reel-scenes";
