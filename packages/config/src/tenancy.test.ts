import { expect, it } from 'vitest';
import { config } from './app-config.ts';
import { getDefaultOrganizationName, organizationLimitOf } from './tenancy.ts';

it.each([
  ['Personal', 'Ada Byron', 'Personal'],
  [' Books of {name} ', '  Ada \t Byron ', 'Books of Ada'],
  ['Books of {name}', '  ', 'Personal'],
  ['Books of {name}', undefined, 'Personal'],
  ['{name} & {name}', '$&', '$& & $&'],
  ['{name}', '😀'.repeat(60), '😀'.repeat(50)],
  ['  ', 'Ada', "Ada's workspace"],
])('the template %j names the workspace of %j', (defaultOrganizationName, owner, expected) => {
  expect(getDefaultOrganizationName(owner, { ...config.tenancy, defaultOrganizationName })).toBe(expected);
});

it('ignores the configured name and limit in a single-tenant build', () => {
  const single = { ...config.tenancy, multiTenant: false };
  expect(getDefaultOrganizationName('Ada', single)).toBe("Ada's workspace");
  expect(organizationLimitOf(single)).toBe(1);
  expect(organizationLimitOf({ ...config.tenancy, organizationLimit: undefined })).toBe(5);
});
