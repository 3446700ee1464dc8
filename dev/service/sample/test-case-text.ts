/** A section of a written test plan with the test cases right below its heading. */
export type WrittenSection = {
  depth: number;
  title: string;
  color: string | undefined;
  description: string | undefined;
  testCases: WrittenTestCase[];
};

export type WrittenTestCase = {
  title: string;
  words: string[];
  labels: string[];
  design: string | undefined;
  preconditions: string | undefined;
  steps: { action: string; expected: string; design: string | undefined }[];
};

/**
 * Reads test cases as a tester notes them down:
 *
 *     # Section #228BE6 description
 *     - Title | PRIORITY TYPE PLATFORM | label, label @design
 *       > what must be given
 *       - action => expected result @design
 *
 * `{a|b}` in a title makes a test case of each; `{}` stands for it below.
 */
export function readTestCases(text: string): WrittenSection[] {
  const sections: WrittenSection[] = [];
  for (const block of text.split(/\n+(?=#|- )/)) {
    if (block.startsWith('#')) sections.push(readSection(block));
    else sections.at(-1)?.testCases.push(...variants(block).map(readTestCase));
  }
  return sections;
}

function readSection(line: string): WrittenSection {
  const [, marks = '', title = '', color, description] =
    /^(#+) (.*?)(?: (#[0-9A-F]{6}))?(?: (?<=#\w{6} )(.*))?$/.exec(line.trim()) ?? [];
  return { depth: marks.length, title, color, description, testCases: [] };
}

function variants(block: string): string[] {
  const [choice, options] = /\{([^}]+)\}/.exec(block) ?? [];
  if (!choice || !options) return [block];
  return options.split('|').map((option) => block.replace(choice, option).replaceAll('{}', option));
}

function readTestCase(block: string): WrittenTestCase {
  const [head = '', ...lines] = block.split('\n').map((line) => line.trim());
  const { text, design } = withDesign(head);
  const [title = '', words = '', labels = ''] = text.slice(2).split(' | ');
  const steps = lines.filter((line) => line.startsWith('- ')).map((line) => withDesign(line.slice(2)));
  return {
    title,
    words: words.split(' '),
    labels: labels.split(', ').filter(Boolean),
    design,
    preconditions: lines.find((line) => line.startsWith('> '))?.slice(2),
    steps: steps.map(({ text, design }) => {
      const [action = '', expected = ''] = text.split(' => ');
      return { action, expected, design };
    }),
  };
}

function withDesign(line: string): { text: string; design: string | undefined } {
  const [, text = line, design] = /^(.*) @([\w-]+)$/.exec(line) ?? [];
  return { text, design };
}
