/** Serves the built client as a plain web page, on this machine only. */
import { readFile } from "node:fs/promises";
import { createServer } from "node:http";
import { extname, join, normalize, sep } from "node:path";
import { fileTypes } from "./fileTypes.mjs";

function fileOf(folder, address) {
  const { pathname } = new URL(address, "http://localhost");
  const path = normalize(join(folder, decodeURIComponent(pathname)));
  // Decoding can bring back steps upward that URL parsing left alone: "/..%2fx" becomes "/../x",
  // leaves the folder and gets the start page instead. The added separator keeps a sibling such as
  // "client-old" from passing for "client".
  if (!path.startsWith(folder + sep)) return join(folder, "index.html");
  return pathname.endsWith("/") ? join(path, "index.html") : path;
}

/** Settles with the page's address once it can be opened. */
export function serveClient(folder, port = Number(process.env.PORT) || 5280) {
  const server = createServer(async (request, response) => {
    // An address with a broken escape such as "%zz" throws in fileOf and ends as 404, just like a
    // missing file.
    try {
      const path = fileOf(folder, request.url ?? "/");
      const content = await readFile(path);
      const type = fileTypes[extname(path)] ?? "application/octet-stream";
      response.writeHead(200, { "content-type": type, "cache-control": "no-cache" }).end(content);
    } catch {
      response.writeHead(404, { "content-type": "text/plain" }).end("Not found");
    }
  });
  return new Promise((resolve, reject) => {
    server.once("error", (error) => {
      if (error.code !== "EADDRINUSE") return reject(error);
      // Port 0 lets the system pick a free one, so the address is read from the server once it
      // listens.
      server.listen(0, "127.0.0.1");
    });
    server.once("listening", () => resolve(`http://127.0.0.1:${server.address().port}/`));
    server.listen(port, "127.0.0.1");
  });
}
