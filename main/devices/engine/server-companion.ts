/**
 * Runs within the automation server, before anything of its own.
 *
 * It ends the server with the application, also when that is killed and can end nothing any more: a server left behind
 * would keep the port, and the next application would take it for somebody else's.
 *
 * And it refuses the pages of any web site that the user has open. The server obeys whoever reaches it, and a page
 * could have it install an app on the phone. Only a browser tells an origin, or calls this computer by another name.
 */
const program = `
import { Server } from 'node:http';
process.stdin.once('end', () => process.kill(process.pid)).resume().unref();
const { emit } = Server.prototype;
Server.prototype.emit = function (event, request, response) {
  const isForeign = ({ host = '', origin }) =>
    origin !== undefined || !/^(127\\.0\\.0\\.1|localhost|\\[::1\\])(:\\d+)?$/i.test(host);
  if (event === 'request' && isForeign(request.headers)) return response.writeHead(403).end();
  return emit.apply(this, arguments);
};`;

/** Has Node.js run it first. */
export const withCompanion = ['--import', `data:text/javascript,${encodeURIComponent(program)}`];
