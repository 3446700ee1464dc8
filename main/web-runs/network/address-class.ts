import { BlockList, isIP, isIPv4, isIPv6 } from 'node:net';

/** LOCAL addresses take the user's consent, DENIED ones are out of reach whatever he says. */
export type AddressClass = 'LOCAL' | 'DENIED' | 'PUBLIC';

function subnets(family: 'ipv4' | 'ipv6', ranges: string[]): (address: string) => boolean {
  const list = new BlockList();
  for (const range of ranges) {
    const [network = '', length] = range.split('/');
    list.addSubnet(network, Number(length), family);
  }
  return (address) => list.check(address, family);
}

/** Lies in the local ranges, but hands out the credentials of a cloud machine. */
const isMetadataIpv4 = subnets('ipv4', ['100.100.100.200/32']);
const isLocalIpv4 = subnets('ipv4', [
  '10.0.0.0/8',
  '127.0.0.0/8',
  '172.16.0.0/12',
  '192.168.0.0/16',
  // Many VPNs give these to the sites that they lead to.
  '100.64.0.0/10',
  '198.18.0.0/15',
]);
const isDeniedIpv4 = subnets('ipv4', [
  '0.0.0.0/8',
  '168.63.129.16/32',
  '169.254.0.0/16',
  '192.0.0.0/24',
  '192.0.2.0/24',
  '192.88.99.0/24',
  '198.51.100.0/24',
  '203.0.113.0/24',
  '224.0.0.0/3',
]);

/** As above. */
const isMetadataIpv6 = subnets('ipv6', ['fd00:ec2::/32']);
const isLocalIpv6 = subnets('ipv6', ['::1/128', 'fc00::/7']);
/** What networks without IPv4, such as many mobile ones, call a site that has no other address. */
const isTranslatedIpv4 = subnets('ipv6', ['64:ff9b::/96']);
const isGlobalIpv6 = subnets('ipv6', ['2000::/3']);
const isDeniedIpv6 = subnets('ipv6', ['2001::/23', '2001:db8::/32', '2002::/16', '3fff::/20']);

export function classifyIpv4(text: string): AddressClass {
  if (isMetadataIpv4(text)) return 'DENIED';
  if (isLocalIpv4(text)) return 'LOCAL';
  return isDeniedIpv4(text) ? 'DENIED' : 'PUBLIC';
}

export function classifyAddress(text: string): AddressClass {
  if (isIPv4(text)) return classifyIpv4(text);
  if (!isIPv6(text) || text.includes('%')) return 'DENIED';
  const groups = expandIpv6(text);
  const embedded = embeddedIpv4(groups);
  if (isMappedIpv4(groups)) return classifyIpv4(embedded);
  // The network's gateway makes the connection, so what is local to it is not local to this computer.
  if (isTranslatedIpv4(text)) return classifyIpv4(embedded) === 'PUBLIC' ? 'PUBLIC' : 'DENIED';
  if (isMetadataIpv6(text)) return 'DENIED';
  if (isLocalIpv6(text)) return 'LOCAL';
  return isGlobalIpv6(text) && !isDeniedIpv6(text) ? 'PUBLIC' : 'DENIED';
}

/** Of the form ::ffff:1.2.3.4. */
const isMappedIpv4 = (groups: number[]) => groups.slice(0, 6).join() === '0,0,0,0,0,65535';

/** The IPv4 address at the end of an IPv6 one. */
function embeddedIpv4(groups: number[]): string {
  const [high = 0, low = 0] = groups.slice(6);
  return [high >> 8, high & 255, low >> 8, low & 255].join('.');
}

/** The eight groups of an IPv6 address. */
export function expandIpv6(text: string): number[] {
  const [head = '', tail = ''] = withHexEnd(text.toLowerCase()).split('::');
  const first = groupsOf(head);
  const last = groupsOf(tail);
  return [...first, ...Array(8 - first.length - last.length).fill(0), ...last];
}

const groupsOf = (part: string) => (part ? part.split(':').map((group) => Number.parseInt(group, 16)) : []);

/** Writes an end in the form 1.2.3.4 as two groups. */
function withHexEnd(text: string): string {
  if (!text.includes('.')) return text;
  const end = text.lastIndexOf(':') + 1;
  const [a = 0, b = 0, c = 0, d = 0] = text.slice(end).split('.').map(Number);
  return `${text.slice(0, end)}${((a << 8) | b).toString(16)}:${((c << 8) | d).toString(16)}`;
}

/** One text for each address, however it was written. */
export function normalizeAddress(text: string): string {
  return isIP(text) === 6
    ? expandIpv6(text)
        .map((group) => group.toString(16))
        .join(':')
    : text;
}
