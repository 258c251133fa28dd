export type ApiKeyStatus = 'active' | 'revoked';

export function getBillingTypeBadgeVariant(type: string): 'destructive' | 'default' | 'secondary' {
  if (type === 'credit_usage' || type === 'refund') return 'destructive';
  if (type === 'credit_purchase' || type === 'recurring_credits') return 'default';
  return 'secondary';
}

export function getApiKeyStatus(key: { enabled?: boolean | null }): ApiKeyStatus {
  return key.enabled ? 'active' : 'revoked';
}

export function getApiKeyStatusBadgeVariant(status: ApiKeyStatus): 'destructive' | 'default' {
  return status === 'revoked' ? 'destructive' : 'default';
}
