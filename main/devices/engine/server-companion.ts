/**
 * Runs within the automation server, before the server's own code.
 *
 * It ends the server when the application ends, even if that was killed. A server left behind would keep the port, and
 * the next application would take it for somebody else's.
 *
 * It also refuses the requests of web pages. The server obeys whoever reaches it, and a page could have it install an
 * app on the phone. Only browsers send an origin, or call this computer by another name.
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

/** The arguments with which Node.js runs this program first. */
export const companionArguments = ['--import', `data:text/javascript,${encodeURIComponent(program)}`];
