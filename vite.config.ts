import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import react from "@vitejs/plugin-react";
import { defineConfig, type Plugin } from "vite";

/** The one script that stands within a page: see `pictureTrial.ts`. */
const trialScript = readFileSync(new URL("src/assets/pictureTrial.js", import.meta.url));

/**
 * What the built page may load: its own files, and pictures, fonts and workers that it holds
 * itself. A picture address in a foreign project file cannot reach the network.
 */
const contentPolicy = [
  "default-src 'self'",
  `script-src 'self' 'sha256-${createHash("sha256").update(trialScript).digest("base64")}'`,
  "img-src 'self' data: blob:",
  "font-src 'self' data: blob:",
  "connect-src 'self' data:",
  "style-src 'self' 'unsafe-inline'",
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'none'",
].join("; ");

/** The development server adds inline scripts of its own, so the policy stands in built pages only. */
function pagePolicy(): Plugin {
  return {
    name: "lumora-page-policy",
    apply: "build",
    transformIndexHtml: () => [
      {
        tag: "meta",
        attrs: { "http-equiv": "Content-Security-Policy", content: contentPolicy },
        injectTo: "head-prepend",
      },
    ],
  };
}

/** The program behind the first screen is fetched while that one is drawn, and runs after it. */
function programPreload(): Plugin {
  return {
    name: "lumora-program-preload",
    apply: "build",
    transformIndexHtml: (_html, { bundle }) =>
      Object.values(bundle ?? {})
        .filter((file) => file.type === "chunk" && file.name === "program")
        .map(({ fileName }) => ({
          tag: "link",
          attrs: { rel: "modulepreload", crossorigin: true, href: `./${fileName}` },
          injectTo: "body",
        })),
  };
}

/** The build bundles the guide's page on its own; the development server hands out its sources. */
function guideSources(): Plugin {
  const sources: Record<string, string> = {
    "/help/help_window.js": "/src/shell/views/helpPage/help_window.ts",
    "/help/help_window.css": "/src/foundations/views/look.css",
  };
  return {
    name: "lumora-guide-sources",
    apply: "serve",
    configureServer(server) {
      server.middlewares.use((request, _response, next) => {
        request.url = sources[request.url?.split("?")[0] ?? ""] ?? request.url;
        next();
      });
    },
  };
}

/** The drawing client. */
export default defineConfig({
  base: "./",
  plugins: [react(), pagePolicy(), programPreload(), guideSources()],
  optimizeDeps: { entries: ["index.html"] },
  // One file: not every desktop lets a thread fetch more.
  worker: { format: "es", rolldownOptions: { output: { codeSplitting: false } } },
  server: { host: "127.0.0.1", port: 5273, strictPort: true },
  build: {
    outDir: "build/client",
    emptyOutDir: true,
    target: "chrome120",
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 4000,
  },
});
