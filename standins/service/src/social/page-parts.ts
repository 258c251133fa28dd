import { countryName } from '@orvelle/app-core/wealth/country-name.ts';
import shared from '@orvelle/i18n/translations/en/shared.json' with { type: 'json' };
import type { Dec } from '@orvelle/wealth/decimal.ts';
import type { BoardStanding } from '@orvelle/wealth/wire/social.ts';
import { html } from 'hono/html';
import { changeText, type Disclosed } from './disclosure.ts';

export const WORDS = shared.wealth.social;

export const wordFor = (words: Record<string, string>, id: string) => words[id.toLowerCase()] ?? id;

const className = (superclass: string) => wordFor(shared.wealth.superclass, superclass);

type Line = [term: unknown, detail: unknown];

export const facts = (lines: Line[]) =>
  html`<dl>${lines.map(([term, detail]) => html`<div><dt>${term}</dt> <dd>${detail}</dd></div>`)}</dl>`;

const section = (title: string, lines: Line[]) => lines.length > 0 && html`<h2>${title}</h2> ${facts(lines)}`;

export const standingLines = (person: Disclosed): Line[] => [
  [WORDS.board.name.net_worth, person.netWorth()],
  [WORDS.board.name.growth_30, changeText(person.changeOver(30))],
  [WORDS.board.name.growth_365, changeText(person.changeOver(365))],
];

function curve(points: Dec[]) {
  if (points.length < 2) return false;
  const heights = points.map(Number);
  const top = Math.max(...heights);
  const span = top - Math.min(...heights) || 1;
  const line = heights.map((height, step) => `${step},${(((top - height) / span) * 100).toFixed(0)}`);
  return html`<svg class="curve" viewBox="0 -4 ${points.length - 1} 108" preserveAspectRatio="none" role="img"
    aria-label="From 100 to ${heights.at(-1)}"><polyline points="${line.join(' ')}" /></svg>
    <p>${WORDS.board.name.net_worth}, indexed to 100</p>`;
}

export function profileContent(person: Disclosed, standings: BoardStanding[]) {
  const country = person.country ? [['Country', countryName(person.country, 'en')] satisfies Line] : [];
  const ranks = standings.filter(({ viewerRank }) => viewerRank !== null);
  return html`
    <p>/${person.handle}</p>
    ${person.image && html`<img class="photo" src="${person.image}" alt="" />`}
    ${person.links.map((url) => html`<p><a href="${url}" rel="nofollow noreferrer">${url}</a></p>`)}
    ${curve(person.curve())}
    ${facts([...standingLines(person), ...country])}
    ${section(
      'Allocation',
      person.allocation().map(({ superclass, percent }) => [className(superclass), `${percent}%`]),
    )}
    ${section(
      'Holdings',
      person.holdings().map(({ name, superclass, value }) => [`${name} · ${className(superclass)}`, value]),
    )}
    ${section(
      'Boards',
      ranks.map(({ board, viewerRank, participants }) => [
        wordFor(WORDS.board.name, board),
        `Rank ${viewerRank} of ${participants}`,
      ]),
    )}
    ${section(
      'Badges',
      person.badges().map((badge) => [WORDS.badge[badge], null]),
    )}`;
}
