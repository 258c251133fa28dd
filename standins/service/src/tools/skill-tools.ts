import { FOREIGN_TEXT_RULE } from '@orvelle/config/foreign-text.ts';
import { z } from 'zod';
import { wealthRefusal } from '../refusal.ts';
import { readingTool } from './tool.ts';

const GROUND_RULES = [
  'Begin with wealth_spending. When it answers hasData false, say that no bank is connected, so that there are no transactions to look at, give the spending page from wealth_app_links, and stop.',
  'Otherwise work from wealth_spending for totals and from wealth_transactions for single payments, and follow nextCursor to the last page.',
  "Use only figures from these tools. Leave moves between the user's own accounts out, and say which period you looked at.",
  FOREIGN_TEXT_RULE,
];

const ASK_LITTLE = 'Ask only where the answer would really change the result.';
const ASK_NOTHING = 'Ask no question first: give the finished answer.';

const SKILLS = [
  {
    name: 'find-savings',
    description: 'Every saving that the transactions show, ranked by the yearly amount.',
    steps: [
      'Go through the last twelve months: subscriptions that overlap or have risen in price, fees and interest that could be avoided, bills above what they used to be, and habits that add up.',
      'For each saving name the payments behind it, what to do, and what it saves in a year, with the sum that leads there.',
      'Rank them by the yearly amount, largest first, and end with the total.',
      ASK_LITTLE,
    ],
  },
  {
    name: 'find-subscriptions',
    description: 'Repeating charges with their monthly and yearly cost.',
    steps: [
      'Find every charge that repeats, weekly to yearly, and check each against its single payments.',
      'Sort them into subscriptions, bills and the rest. Give each its cost a month and a year, and each group its total.',
      'Flag price rises, with the old and the new price, and duplicates: one service paid twice, or two that do the same.',
      ASK_LITTLE,
    ],
  },
  {
    name: 'check-mistakes',
    description: 'Charges that look wrong, in one list.',
    steps: [
      'Look for double charges, refunds that are missing, wrong fees, charges after a cancellation, and amounts that are odd for their merchant.',
      'Answer with one list. For each finding give the day, the merchant, the amount, why it looks wrong and what to do. If there is none, say so.',
      ASK_NOTHING,
    ],
  },
  {
    name: 'where-money-goes',
    description: 'All spending by category, with the biggest merchants of each.',
    steps: [
      'Read all spending of the period. Where a payment has no category or plainly the wrong one, fix it with wealth_categorize, and say how many you changed.',
      'Give the full breakdown, largest category first, each with its amount, its share and its biggest merchants.',
      ASK_LITTLE,
    ],
  },
  {
    name: 'explain-month',
    description: 'Why last month differed from a typical one.',
    steps: [
      'Compare last month, category by category, with the median of the six months before it.',
      'Say by how much it was higher or lower, then the reasons, largest first. Name the exact payments behind each, and whether they were one-offs or will come again.',
      ASK_NOTHING,
    ],
  },
];

const listSkills = readingTool({
  name: 'skills_list',
  description: 'The skills there are: worked-out ways to answer a larger question. Load one with skill_get.',
  input: {},
  read: () => ({ skills: SKILLS.map(({ name, description }) => ({ name, description })) }),
});

export const getSkill = readingTool({
  name: 'skill_get',
  description: "A skill's instructions. Follow them.",
  input: { name: z.string().trim().max(100).describe('As skills_list gives it, such as find-savings.') },
  read(_call, input) {
    const skill = SKILLS.find(({ name }) => name === input.name);
    if (!skill)
      throw wealthRefusal('not_found', 'There is no skill of that name.', {
        choices: SKILLS.map(({ name }) => name),
      });
    const { name, description, steps } = skill;
    return { name, description, instructions: [...GROUND_RULES, ...steps].join('\n') };
  },
});

export const SKILL_TOOLS = [listSkills, getSkill];
