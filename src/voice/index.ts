export { SonvikKeyConnect } from "./sonvik-key-connect";
