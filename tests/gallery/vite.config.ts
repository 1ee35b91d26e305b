import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

/** A page of the development server that shows every control. It is never shipped. */
export default defineConfig({
  root: import.meta.dirname,
  cacheDir: "../../node_modules/.vite-gallery",
  plugins: [react()],
  server: { port: 5190, fs: { allow: ["../.."] } },
});
