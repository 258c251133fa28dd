import { Alert, AlertDescription, AlertTitle } from '@orvelle/ui/components/ui/alert.tsx';
import { Avatar, AvatarFallback, AvatarImage } from '@orvelle/ui/components/ui/avatar.tsx';
import { Button } from '@orvelle/ui/components/ui/button.tsx';
import {
  Card,
  CardAction,
  CardContent,
  CardDescription,
  CardFooter,
  CardHeader,
  CardTitle,
} from '@orvelle/ui/components/ui/card.tsx';
import { PageHeader } from '@orvelle/ui/components/ui/page.tsx';
import { Separator } from '@orvelle/ui/components/ui/separator.tsx';
import { Skeleton } from '@orvelle/ui/components/ui/skeleton.tsx';
import { SuperclassIcon } from '@orvelle/ui/components/ui/superclass-icon.tsx';
import { SUPERCLASSES } from '@orvelle/wealth/vocab/superclasses.ts';
import { CircleAlert, Eye, PanelTop, Plus, User } from 'lucide-react';
import logo from '../../resources/artwork/icon-small.svg';
import type { Section } from '../section.ts';
import { Specimen } from '../specimen.tsx';

export const section: Section = { title: 'Cards and alerts', icon: PanelTop, Specimens };

function Specimens() {
  return (
    <>
      <Cards />
      <Alerts />
      <Avatars />
      <Specimen title="Superclasses" className="gap-4">
        {SUPERCLASSES.map((superclass) => (
          <span key={superclass} title={superclass}>
            <SuperclassIcon superclass={superclass} />
          </span>
        ))}
      </Specimen>
      <Specimen title="Separators" className="grid gap-3">
        <div className="flex h-5 items-center gap-3">
          Assets
          <Separator orientation="vertical" />
          Owed
        </div>
        <Separator />
        Net worth
      </Specimen>
      <Specimen title="Page header" wide className="block">
        <PageHeader
          level={2}
          title="Workplace pension"
          description="Pension · Norrsken Pension"
          actions={
            <>
              <Button variant="secondary">Record income</Button>
              <Button>Record value</Button>
            </>
          }
        />
      </Specimen>
    </>
  );
}

function Cards() {
  return (
    <>
      <Specimen title="Card" className="block">
        <Card>
          <CardHeader>
            <CardTitle>People</CardTitle>
            <CardDescription>Who can read and edit these books.</CardDescription>
            <CardAction>
              <Button variant="outline" size="sm">
                <Plus />
                Invite
              </Button>
            </CardAction>
          </CardHeader>
          <CardContent>Nora and Jonas keep the books together.</CardContent>
          <CardFooter className="border-t">
            <Button>Save</Button>
          </CardFooter>
        </Card>
      </Specimen>
      <Specimen title="Card while it loads" className="block">
        <Card>
          <CardHeader>
            <CardTitle>Needs you</CardTitle>
          </CardHeader>
          <CardContent className="grid gap-5">
            {[1, 2, 3].map((row) => (
              <div key={row} className="grid gap-2">
                <Skeleton className="h-4 w-2/3" />
                <Skeleton className="h-4 w-1/2" />
              </div>
            ))}
          </CardContent>
        </Card>
      </Specimen>
    </>
  );
}

function Alerts() {
  return (
    <Specimen title="Alerts">
      <Alert>
        <Eye />
        <AlertTitle>You can view this workspace.</AlertTitle>
        <AlertDescription>Viewers read the books but cannot change them.</AlertDescription>
      </Alert>
      <Alert variant="destructive">
        <CircleAlert />
        <AlertTitle>That did not save.</AlertTitle>
        <AlertDescription>Nothing is lost. Try again in a moment.</AlertDescription>
      </Alert>
      <Alert>
        <AlertTitle>Bank connections are paused.</AlertTitle>
      </Alert>
    </Specimen>
  );
}

function Avatars() {
  return (
    <Specimen title="Avatars">
      {(['sm', 'default', 'lg'] as const).map((size) => (
        <Avatar key={size} size={size}>
          <AvatarFallback>NL</AvatarFallback>
        </Avatar>
      ))}
      <Avatar>
        <AvatarFallback>
          <User />
        </AvatarFallback>
      </Avatar>
      <Avatar size="lg">
        <AvatarImage src={logo} alt="Orvelle" />
        <AvatarFallback>O</AvatarFallback>
      </Avatar>
      <Avatar size="sm" className="rounded-md">
        <AvatarFallback className="bg-primary text-primary-foreground">LH</AvatarFallback>
      </Avatar>
    </Specimen>
  );
}
