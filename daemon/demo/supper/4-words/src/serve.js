import { readdir, readFile } from "node:fs/promises";
import { createServer } from "node:http";

/** Shows the receipts, for whoever wants to look them up on the phone. */
createServer(async (_request, response) => {
  // TODO: The newest receipt belongs on top.
  const names = await readdir("receipts");
  const receipts = await Promise.all(names.map((name) => readFile(`receipts/${name}`, "utf8")));
  response.setHeader("content-type", "text/plain; charset=utf-8");
  response.end(receipts.join("\n"));
}).listen(process.env.PORT ?? 8080, () => console.log("The receipts are served."));
